import { createUuid } from '../../../lib/ids.ts'
import { LIMITS } from '../../document/limits.ts'
import type { DesignPage, PageGuide } from '../../document/records.ts'
import { editorSettings, type GuideSettings } from '../../geometry/guides.ts'
import type { DesignSession } from '../session/createDesignSession.ts'
import { changePage } from '../session/objects.ts'
import { clampPointToPage, type Drag, type Pointer, type Press } from './press.ts'

/**
 * Changes the settings for the rulers and guides of the current page. Nothing changes if `change`
 * returns null.
 */
export const changeGuideSettings = (
  design: DesignSession,
  change: (now: GuideSettings) => Partial<GuideSettings> | null,
  undoStep?: string,
): void =>
  changePage(
    design,
    (page) => {
      const now = editorSettings(page)
      const changed = change(now)
      return changed ? { ...page, editor: { ...now, ...changed } } : page
    },
    undoStep,
  )

/**
 * Starts dragging a guide: a new one from a ruler, or an existing one. Returns undefined if the
 * pointer wasn't pressed on a ruler or guide, and null if the guides can't be changed.
 */
export function startGuideDrag(press: Press): Drag | null | undefined {
  const { studio, target, page } = press
  const { guides, guides_locked } = editorSettings(page)
  const ruler = target.closest<SVGElement>('[data-ruler]')?.dataset['ruler']
  const id = target.closest<SVGElement>('[data-custom-guide]')?.dataset['customGuide']
  const guide = guides.find((each) => each.id === id)
  if (!ruler && !guide) return undefined
  const showHint = (hint: string) => {
    studio.toast(hint, 'info')
    return null
  }
  if (guides_locked)
    return showHint(guide ? 'Unlock guides to move them.' : 'Unlock guides to add or move them.')
  if (guide) return createGuideDrag(press, guide, { isNew: false })

  if (guides.length >= LIMITS.guides) return showHint('This page supports up to 64 guides.')
  const axis = ruler === 'x' ? 'x' : 'y'
  studio.design.pickTool('select')
  const newGuide: PageGuide = {
    id: createUuid(),
    axis,
    position: clampPointToPage(press.at, page)[axis],
  }
  return createGuideDrag(press, newGuide, { isNew: true })
}

/** Drags a guide. If it is dropped outside the page, it is removed. */
function createGuideDrag(
  { studio: { design }, page }: Press,
  guide: PageGuide,
  { isNew }: { isNew: boolean },
): Drag {
  // The drag of a new guide starts on a ruler, which is outside the page. Clicking a ruler without
  // dragging therefore adds no guide.
  let isOutside = isNew
  design.changeSketch({ guide })
  return {
    move(to) {
      isOutside = !isPointerOnPage(to, page)
      design.changeSketch({
        guide: { ...guide, position: clampPointToPage(to.at, page)[guide.axis] },
      })
    },
    end() {
      const { guide: dragged } = design.getState()
      design.changeSketch({ guide: null })
      changeGuideSettings(design, ({ guides }) => {
        if (!dragged) return null
        const index = guides.findIndex(({ id }) => id === guide.id)
        const exists = index >= 0
        if (isOutside) return exists ? { guides: guides.toSpliced(index, 1) } : null
        return {
          guides: exists ? guides.with(index, dragged) : [...guides, dragged],
          show_guides: true,
        }
      })
    },
    cancel: () => design.changeSketch({ guide: null }),
  }
}

const isPointerOnPage = (
  { at: { x, y } }: Pick<Pointer, 'at'>,
  { width, height }: DesignPage,
): boolean => x >= 0 && y >= 0 && x <= width && y <= height
