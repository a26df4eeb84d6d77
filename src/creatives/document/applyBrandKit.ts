import { contrastRatio } from '../../lib/colors.ts'
import { brandPalette, type BrandKit, type BrandColorsByRole, type KitColors } from './brand.ts'
import { isPointCoveredBy, getCenter } from './covers.ts'
import { clearTextLayout, mapPages } from './pages.ts'
import type { CreativeDocument, DesignElement, DesignPage } from './records.ts'

/** When a brand kit is applied, texts with at least this font size get its heading font. */
const HEADING_SIZE = 28
/** Minimum contrast ratio between a text and its background. Texts below it are illegible. */
const MIN_CONTRAST = 3

/** Colors that have a role even if the previous brand kit doesn't contain them. */
const DEFAULT_ROLE_COLORS = { accent: '#f47d20', background: '#ffffff' }

/**
 * Applies the colors and fonts of a brand kit to all objects of a design that aren't locked.
 * `previousColors` determines which new color replaces which old one. It defaults to the colors of
 * the design's current kit. If the design was made without a kit, pass the colors that it uses now.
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
      element.locked ? element : applyBrandKitToElement(element, kit, palette, previousPalette),
    )
    return ensureLegibleText({ ...page, background: palette.background, elements }, palette)
  })
  return {
    ...restyled,
    brand: structuredClone(kit),
    questionnaire: { ...kit.questionnaire, ...document.questionnaire },
  }
}

function applyBrandKitToElement(
  element: DesignElement,
  kit: BrandKit,
  palette: BrandColorsByRole,
  previousPalette: BrandColorsByRole | null,
): DesignElement {
  const defaultRole = element.type === 'text' ? 'text' : 'primary'
  const role = findColorRole(element, defaultRole, previousPalette)
  let fill = palette[role ?? defaultRole]
  // If the object's color had no role, such as "accent", in the previous kit, nothing says which
  // new color replaces it. Keep the color if the new kit contains it, too.
  if (!role && kit.colors.includes(element.fill)) fill = element.fill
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
 * Returns the role of an object's color, such as "accent". Looks for the color in the previous
 * brand kit, then in `DEFAULT_ROLE_COLORS`. If several roles of the kit have this color,
 * `defaultRole` takes precedence.
 */
function findColorRole(
  { fill }: DesignElement,
  defaultRole: keyof BrandColorsByRole,
  previousPalette: BrandColorsByRole | null,
): keyof BrandColorsByRole | null {
  const roles = [defaultRole, 'accent', 'background'] as const
  const previousRole = previousPalette && roles.find((role) => previousPalette[role] === fill)
  if (previousRole) return previousRole
  if (fill === DEFAULT_ROLE_COLORS.accent) return 'accent'
  return fill === DEFAULT_ROLE_COLORS.background ? 'background' : null
}

/**
 * Fixes texts that have become illegible, such as white on white, because a brand kit was applied.
 * They get the kit's text color or background color, whichever has more contrast.
 */
function ensureLegibleText(page: DesignPage, palette: BrandColorsByRole): DesignPage {
  const elements = page.elements.map((element, index) => {
    if (element.type !== 'text' || element.locked) return element
    const backgroundColor = getColorBehindElement(page, index)
    const getContrastWithBackground = (color: string) =>
      contrastRatio(color, backgroundColor ?? '') ?? Infinity
    if (getContrastWithBackground(element.fill) >= MIN_CONTRAST) return element
    const { text, background } = palette
    return {
      ...element,
      fill:
        getContrastWithBackground(text) > getContrastWithBackground(background) ? text : background,
    }
  })
  return { ...page, elements }
}

/** Returns the color behind the center of an object, or null if there is a picture behind it. */
function getColorBehindElement(
  { elements, background }: DesignPage,
  elementIndex: number,
): string | null {
  const middle = getCenter(elements[elementIndex]!)
  const objectBehind = elements
    .slice(0, elementIndex)
    .findLast((element) => isPointCoveredBy(element, middle))
  if (!objectBehind) return background
  return objectBehind.type === 'image' ? null : objectBehind.fill
}
