import { contrastRatio } from '../../lib/colours.ts'
import { brandPalette, type BrandKit, type BrandPalette, type KitColors } from './brand.ts'
import { coversPoint, getCenter } from './covers.ts'
import { clearTextLayout, mapPages } from './pages.ts'
import type { CreativeDocument, DesignElement, DesignPage } from './records.ts'

/** Texts with at least this font size use the heading font. */
const HEADING_SIZE = 28
/** Texts with a lower contrast ratio are illegible. */
const MIN_CONTRAST = 3

/**
 * Applies the colors and fonts of a kit to all objects that aren't protected. `previousColors` contains the
 * current colors of designs that were made without a kit.
 */
export function applyBrandKit(
  document: CreativeDocument,
  kit: BrandKit,
  previousColors: KitColors | null | undefined = document.brand,
): CreativeDocument {
  const palette = brandPalette(kit)
  const previousPalette = previousColors ? brandPalette(previousColors) : null
  const restyled = mapPages(document, (page) => {
    const elements = page.elements.map((element) =>
      element.locked ? element : restyle(element, kit, palette, previousPalette),
    )
    return ensureLegibleText({ ...page, background: palette.background, elements }, palette)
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
  previousPalette: BrandPalette | null,
): DesignElement {
  const defaultRole = element.type === 'text' ? 'text' : 'primary'
  const role = findColorRole(element, defaultRole, previousPalette)
  // If the role of a color is unknown, keep the color if the kit has it, too.
  const fill = role
    ? palette[role]
    : kit.colors.includes(element.fill)
      ? element.fill
      : palette[defaultRole]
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
 * Finds the role of an object's color in the previous kit, or else in the included layouts. If a
 * color has several roles there, returns the `defaultRole` one for this type of object.
 */
function findColorRole(
  { fill }: DesignElement,
  defaultRole: keyof BrandPalette,
  previousPalette: BrandPalette | null,
): keyof BrandPalette | null {
  const roles = [defaultRole, 'accent', 'background'] as const
  const previousRole = previousPalette && roles.find((role) => previousPalette[role] === fill)
  if (previousRole) return previousRole
  if (fill === '#f47d20') return 'accent'
  return fill === '#ffffff' ? 'background' : null
}

/**
 * Two colors can become the same in the new kit, such as a white text on a white box. Illegible
 * texts get the text color or the background color of the kit, whichever has more contrast.
 */
function ensureLegibleText(page: DesignPage, palette: BrandPalette): DesignPage {
  const elements = page.elements.map((element, index) => {
    if (element.type !== 'text' || element.locked) return element
    const backgroundColor = getColorBehind(page, index)
    const contrast = (colour: string) => contrastRatio(colour, backgroundColor ?? '') ?? Infinity
    if (contrast(element.fill) >= MIN_CONTRAST) return element
    const { text, background } = palette
    return { ...element, fill: contrast(text) > contrast(background) ? text : background }
  })
  return { ...page, elements }
}

/** Returns the color behind the center of an object, or null if there is a picture. */
function getColorBehind({ elements, background }: DesignPage, index: number): string | null {
  const middle = getCenter(elements[index]!)
  const objectBehind = elements.slice(0, index).findLast((element) => coversPoint(element, middle))
  if (!objectBehind) return background
  return objectBehind.type === 'image' ? null : objectBehind.fill
}
