import { contrastRatio } from '../../lib/colours.ts'
import { brandPalette, type BrandKit, type BrandPalette, type ColorsOfKit } from './brand.ts'
import { covers, middleOf } from './covers.ts'
import { clearTextLayout, mapPages } from './pages.ts'
import type { CreativeDocument, DesignElement, DesignPage } from './records.ts'

/** Text of this size and more is a heading. */
const HEADING_SIZE = 28
/** Words that stand out less than this can't be read at all. */
const MIN_CONTRAST = 3

/**
 * The design in the colours and fonts of a kit. What is protected stays as it is. `before` are the colours
 * that it has now, where it was made without a kit.
 */
export function applyBrandKit(
  document: CreativeDocument,
  kit: BrandKit,
  before: ColorsOfKit | null | undefined = document.brand,
): CreativeDocument {
  const palette = brandPalette(kit)
  const earlier = before ? brandPalette(before) : null
  const restyled = mapPages(document, (page) => {
    const elements = page.elements.map((element) =>
      element.locked ? element : restyle(element, kit, palette, earlier),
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
  earlier: BrandPalette | null,
): DesignElement {
  const usual = element.type === 'text' ? 'text' : 'primary'
  const role = roleOf(element, usual, earlier)
  // What nobody knows the role of stays in a colour that the kit has, too.
  const fill = role
    ? palette[role]
    : kit.colors.includes(element.fill)
      ? element.fill
      : palette[usual]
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

/**
 * What an object's colour was for: in the kit before, or else in the layouts that come with the studio. A
 * colour that has several roles there is taken for the `usual` one of such objects.
 */
function roleOf(
  { fill }: DesignElement,
  usual: keyof BrandPalette,
  earlier: BrandPalette | null,
): keyof BrandPalette | null {
  const roles = [usual, 'accent', 'background'] as const
  const known = earlier && roles.find((role) => earlier[role] === fill)
  if (known) return known
  if (fill === '#f47d20') return 'accent'
  return fill === '#ffffff' ? 'background' : null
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
