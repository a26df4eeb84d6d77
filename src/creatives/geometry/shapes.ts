import type { ShapeElement } from '../document/records.ts'

/** The shapes that an object can have, with their labels. */
export const SHAPE_KINDS = {
  rectangle: 'Rectangle',
  square: 'Square',
  rounded: 'Rounded rectangle',
  ellipse: 'Ellipse',
  circle: 'Circle',
} as const

export type ShapeKind = keyof typeof SHAPE_KINDS

type Measured = Pick<ShapeElement, 'width' | 'height'>

const hasEqualSides = ({ width, height }: Measured) => Math.abs(width - height) < 0.01

export function shapeKind(object: ShapeElement): ShapeKind {
  const isEqualSided = hasEqualSides(object)
  if (object.type === 'ellipse') return isEqualSided ? 'circle' : 'ellipse'
  if ((object.radius ?? 0) > 0) return 'rounded'
  return isEqualSided ? 'square' : 'rectangle'
}

/** Returns the properties that turn an object into another shape with the same center. */
export function convertShape(object: ShapeElement, kind: ShapeKind) {
  const { x, y, radius } = object
  const { width, height } = getSizeAfterShapeChange(object, kind)
  return {
    type: kind === 'ellipse' || kind === 'circle' ? ('ellipse' as const) : ('rect' as const),
    x: x + (object.width - width) / 2,
    y: y + (object.height - height) / 2,
    width,
    height,
    radius: kind === 'rounded' ? radius || Math.min(width, height) * 0.12 : 0,
  }
}

function getSizeAfterShapeChange({ width, height }: Measured, kind: ShapeKind): Measured {
  const side = Math.min(width, height)
  if (kind === 'square' || kind === 'circle') return { width: side, height: side }
  const isUnwantedSquare = kind !== 'rounded' && hasEqualSides({ width, height })
  return { width, height: isUnwantedSquare ? Math.max(1, (width * 2) / 3) : height }
}
