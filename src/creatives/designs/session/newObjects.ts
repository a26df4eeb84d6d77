import { brandPalette, type BrandKit } from '../../document/brand.ts'
import { newElementId } from '../../document/pages.ts'
import type {
  DesignElement,
  DesignPage,
  ImageElement,
  PathElement,
  ShapeElement,
  TextElement,
} from '../../document/records.ts'

type Brand = BrandKit | null | undefined

/** Color of new objects in designs without a brand kit. */
const DEFAULT_COLOR = '#243d39'

export const buildTextObject = (page: DesignPage, brand: Brand): TextElement => ({
  ...getNewObjectDefaults(page, 'Text'),
  ...getDefaultWideObjectSize(page),
  type: 'text',
  fill: brand ? brandPalette(brand).text : DEFAULT_COLOR,
  text: 'Your text',
  font: brand?.heading_font || 'Georgia',
  font_size: Math.max(12, Math.round(page.width * 0.06)),
  bold: false,
  wrap: true,
  align: 'left',
})

export const buildShapeObject =
  (type: ShapeElement['type'], name: string) =>
  (page: DesignPage, brand: Brand): DesignElement => ({
    ...getNewObjectDefaults(page, name),
    ...getDefaultSquareObjectSize(page),
    type,
    fill: getPrimaryColor(brand),
  })

export const buildTriangleObject = (page: DesignPage, brand: Brand): PathElement => ({
  ...getNewObjectDefaults(page, 'Triangle'),
  ...getDefaultSquareObjectSize(page),
  type: 'path',
  name: 'Triangle',
  fill: getPrimaryColor(brand),
  path: {
    points: [
      [0.5, 0],
      [1, 1],
      [0, 1],
    ],
    closed: true,
    stroke: getPrimaryColor(brand),
    stroke_width: 2,
  },
})

/** Creates an object that shows a picture from My Files. */
export const buildImageObject = (
  page: DesignPage,
  brand: Brand,
  { id, name }: { id: number; name?: string | undefined },
): ImageElement => {
  const placement = getNewObjectDefaults(page, 'Image')
  return {
    ...placement,
    ...getDefaultWideObjectSize(page),
    type: 'image',
    name: name?.slice(0, 120) || placement.name,
    fill: getPrimaryColor(brand),
    file_id: id,
  }
}

const getPrimaryColor = (brand: Brand) => (brand ? brandPalette(brand).primary : DEFAULT_COLOR)

const getNewObjectDefaults = ({ width, height, elements }: DesignPage, name: string) => ({
  id: newElementId(),
  name: `${name} ${elements.length + 1}`,
  x: width * 0.1,
  y: height * 0.15,
  locked: false,
})

const getDefaultWideObjectSize = ({ width, height }: DesignPage) => ({
  width: width * 0.7,
  height: height * 0.25,
})

const getDefaultSquareObjectSize = ({ width, height }: DesignPage) => {
  const side = Math.min(width, height) * 0.3
  return { width: side, height: side }
}
