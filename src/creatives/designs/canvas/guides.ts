import { createUuid } from '../../../lib/ids.ts'
import { LIMITS } from '../../document/limits.ts'
import type { DesignPage, PageGuide } from '../../document/records.ts'
import { editorSettings, type GuideSettings } from '../../geometry/guides.ts'
import type { DesignSession } from '../session/createDesignSession.ts'
import { changePage } from '../session/objects.ts'
import { clampPointToPage, type Drag, type Pointer, type Press, type Tool } from './press.ts'
import type { ChangeOptions } from '../session/designState.ts'

/**
 * Changes the settings for the rulers and guides of the current page. Nothing changes if `change`
 * returns null.
 */
export const changeGuideSettings = (
  design: DesignSession,
  change: (now: GuideSettings) => Partial<GuideSettings> | null,
  options?: ChangeOptions,
): void =>
  changePage(
    design,
    (page) => {
      const now = editorSettings(page)
      const changed = change(now)
      return changed ? { ...page, editor: { ...now, ...changed } } : page
    },
    options,
  )

/** Returns the ruler under the pointer: "x" for the one at the side, "y" for the one at the top. */
export const getPressedRuler = ({ target }: Press): string | undefined =>
  target.closest<SVGElement>('[data-ruler]')?.dataset['ruler']

export function getPressedGuide({ target, page }: Press): PageGuide | undefined {
  const id = target.closest<SVGElement>('[data-custom-guide]')?.dataset['customGuide']
  return editorSettings(page).guides.find((guide) => guide.id === id)
}

/**
 * Tool for guides and rulers: drags the guide under the pointer, or a new one out of the ruler.
 */
export const guideTool: Tool = (press) => {
  const { studio, page } = press
  const { guides, guides_locked } = editorSettings(page)
  const guide = getPressedGuide(press)
  if (guides_locked) {
    const hint = guide ? 'Unlock guides to move them.' : 'Unlock guides to add or move them.'
    studio.toast(hint, 'info')
    return null
  }
  if (guide) return createGuideDrag(press, guide, { isNew: false })

  if (guides.length >= LIMITS.guides) {
    studio.toast(`This page supports up to ${LIMITS.guides} guides.`, 'info')
    return null
  }
  const axis = getPressedRuler(press) === 'x' ? 'x' : 'y'
  studio.design.pickTool('select')
  const newGuide: PageGuide = {
    id: createUuid(),
    axis,
    position: clampPointToPage(press.pagePoint, page)[axis],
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
  design.changeToolState({ guide })
  return {
    move(to) {
      isOutside = !isPointerOnPage(to, page)
      design.changeToolState({
        guide: { ...guide, position: clampPointToPage(to.pagePoint, page)[guide.axis] },
      })
    },
    end() {
      const { guide: draggedGuide } = design.getState()
      design.changeToolState({ guide: null })
      changeGuideSettings(design, ({ guides }) => {
        if (!draggedGuide) return null
        const index = guides.findIndex(({ id }) => id === guide.id)
        const wasOnPage = index >= 0
        if (isOutside) return wasOnPage ? { guides: guides.toSpliced(index, 1) } : null
        return {
          guides: wasOnPage ? guides.with(index, draggedGuide) : [...guides, draggedGuide],
          show_guides: true,
        }
      })
    },
    cancel: () => design.changeToolState({ guide: null }),
  }
}

const isPointerOnPage = (
  { pagePoint: { x, y } }: Pick<Pointer, 'pagePoint'>,
  { width, height }: DesignPage,
): boolean => x >= 0 && y >= 0 && x <= width && y <= height
