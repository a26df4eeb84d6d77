import { contrastRatio } from '../../lib/colours.ts'
import { brandPalette, type BrandKit, type BrandPalette } from './brand.ts'
import { covers, middleOf } from './covers.ts'
import { clearTextLayout, mapPages } from './pages.ts'
import type { CreativeDocument, DesignElement, DesignPage } from './records.ts'

/** Text of this size and more is a heading. */
const HEADING_SIZE = 28
/** Words that stand out less than this can't be read at all. */
const MIN_CONTRAST = 3

/**
 * The design in the colours and fonts of a kit. What is protected stays as it is. `before` are its own
 * colours in the order of a kit, where it was made without one.
 */
export function applyBrandKit(
  document: CreativeDocument,
  kit: BrandKit,
  before: readonly string[] = document.brand?.colors ?? [],
): CreativeDocument {
  const palette = brandPalette(kit)
  const restyled = mapPages(document, (page) => {
    const elements = page.elements.map((element) =>
      element.locked ? element : restyle(element, kit, palette, before),
    )
    return keepLegible({ ...page, background: palette.background, elements }, palette)
  })
  return {
    ...restyled,
    brand: structuredClone(kit),
    questionnaire: { ...kit.questionnaire, ...document.questionnaire },
  }
}

function restyle(
  element: DesignElement,
  kit: BrandKit,
  palette: BrandPalette,
  before: readonly string[],
): DesignElement {
  const role = roleOf(element, before)
  // What nobody knows the role of stays in a colour that the kit has, too.
  const fill = role
    ? palette[role]
    : kit.colors.includes(element.fill)
      ? element.fill
      : palette[element.type === 'text' ? 'text' : 'primary']
  switch (element.type) {
    case 'text': {
      const font = (element.font_size ?? 0) >= HEADING_SIZE ? kit.heading_font : kit.body_font
      return clearTextLayout({ ...element, fill, font })
    }
    case 'rect':
    case 'ellipse':
      return { ...element, fill, fill_gradient: null }
    default:
      return { ...element, fill }
  }
}

/** What an object's colour was for: in the kit before, or in the layouts that come with the studio. */
function roleOf({ fill }: DesignElement, before: readonly string[]): keyof BrandPalette | null {
  if (fill === before[1] || fill === '#f47d20') return 'accent'
  if (fill === '#ffffff' || fill === before[2]) return 'background'
  return null
}

/**
 * White words on a white box were two colours before, and are one in the kit. Such words take the
 * colour for text or for the background, whichever can be read there.
 */
function keepLegible(page: DesignPage, palette: BrandPalette): DesignPage {
  const elements = page.elements.map((element, index) => {
    if (element.type !== 'text' || element.locked) return element
    const ground = groundOf(page, index)
    const contrast = (colour: string) => contrastRatio(colour, ground ?? '') ?? Infinity
    if (contrast(element.fill) >= MIN_CONTRAST) return element
    const { text, background } = palette
    return { ...element, fill: contrast(text) > contrast(background) ? text : background }
  })
  return { ...page, elements }
}

/** The colour beneath the middle of an object; none on a picture. */
function groundOf({ elements, background }: DesignPage, index: number): string | null {
  const middle = middleOf(elements[index]!)
  const beneath = elements.slice(0, index).findLast((element) => covers(element, middle))
  if (!beneath) return background
  return beneath.type === 'image' ? null : beneath.fill
}
