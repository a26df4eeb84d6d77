import { clearTextLayout } from '../../document/pages.ts'
import type { BrandKit } from '../../document/brand.ts'
import type { DesignElement, DesignPage } from '../../document/records.ts'
import { fitTextToBox, textOverflows } from '../../render/textFit.ts'

const HEADING_SIZE = 28

/** Finds the problems on a page that should be fixed before it is shared. */
export function findOverflowAndBrandProblems(
  { elements }: DesignPage,
  brand: BrandKit | null | undefined,
) {
  const overflowing = elements.filter(textOverflows)
  if (!brand) return { overflowing, offFont: [], offPalette: [], lacksLogo: false }
  const fonts = [brand.heading_font, brand.body_font]
  const palette = brand.colors.map((color) => color.toLowerCase())
  const isBrandLogo = (object: DesignElement) =>
    object.type === 'image' && object.file_id === brand.logo_file_id
  return {
    overflowing,
    offFont: elements.filter(
      (object) => object.type === 'text' && !fonts.includes(object.font ?? ''),
    ),
    offPalette: elements.filter(
      ({ type, fill }) => type !== 'image' && !palette.includes(fill.toLowerCase()),
    ),
    lacksLogo: Boolean(brand.logo_file_id) && !elements.some(isBrandLogo),
  }
}

export const fitTextObjectToBox = (object: DesignElement): DesignElement =>
  object.type === 'text' ? fitTextToBox(object) : object

export const getBrandFontUpdater =
  ({ heading_font, body_font }: BrandKit) =>
  (object: DesignElement): DesignElement =>
    object.type === 'text'
      ? clearTextLayout({
          ...object,
          font: (object.font_size ?? 0) >= HEADING_SIZE ? heading_font : body_font,
        })
      : object

export const getPrimaryColorUpdater =
  ({ colors: [primary] }: BrandKit) =>
  (object: DesignElement): DesignElement =>
    primary ? { ...object, fill: primary } : object
