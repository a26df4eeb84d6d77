/*
 * Turns one design object into SVG in its own coordinates, starting at 0, 0. The caller spreads
 * the group attributes on a surrounding `g`, which places, rotates and fades the object. Inside
 * it, the effects wrap a body chosen by type and then a border, so the border is painted over the
 * body. Gradient fills and borders share one outline component and so follow the same shape.
 */
import { memo, useId, type SVGAttributes } from 'react'
import type { DesignElement, FillGradient, PathElement, ShapeElement } from '../document/records.ts'
import { ObjectEffects } from './ObjectEffects.tsx'
import { ObjectImage } from './ObjectImage.tsx'
import { ObjectText } from './ObjectText.tsx'
import { pathToSvgD, strokeDashArray } from './strokes.ts'

/**
 * Returns the attributes of the SVG group around an object, such as its position on the page. If
 * the object is moved, only this group changes.
 */
export const getSvgGroupProps = ({ x, y, width, height, rotation, opacity }: DesignElement) => ({
  transform: `translate(${x} ${y})${rotation ? ` rotate(${rotation} ${width / 2} ${height / 2})` : ''}`,
  opacity: opacity ?? 1,
})

/**
 * Properties of an object that don't re-render it when they change, because they are applied to the
 * SVG group around the object, or aren't visible.
 */
const IGNORED_PROPERTIES: ReadonlySet<string> = new Set([
  'x',
  'y',
  'rotation',
  'opacity',
  'name',
  'locked',
  'group_id',
  'animation',
] satisfies (keyof DesignElement)[])

interface ObjectProps<Element = DesignElement> {
  object: Element
}

/**
 * Renders an object of a design without its position, which `getSvgGroupProps` applies. It
 * therefore doesn't re-render when the object is moved.
 */
export const CreativeObject = memo(
  ({ object }: ObjectProps) => (
    <ObjectEffects object={object}>
      <ObjectBody object={object} />
      <ObjectBorder object={object} />
    </ObjectEffects>
  ),
  ({ object: one }, { object: other }) => one === other || hasSameAppearance(one, other),
)
CreativeObject.displayName = 'CreativeObject'

/**
 * Merging the keys of both objects also catches a property that only one of them has. Values are
 * compared by identity, so nested data such as `path` or `border` must be replaced, not mutated,
 * for a change to be drawn.
 */
const hasSameAppearance = (one: object, other: object): boolean =>
  Object.keys({ ...one, ...other }).every(
    (name) =>
      IGNORED_PROPERTIES.has(name) || Object.is(Reflect.get(one, name), Reflect.get(other, name)),
  )

function ObjectBody({ object }: ObjectProps) {
  switch (object.type) {
    case 'rect':
    case 'ellipse':
      return <ObjectFill object={object} />
    case 'path':
      return <ObjectVectorPath object={object} />
    case 'image':
      return <ObjectImage object={object} />
    case 'text':
      return <ObjectText object={object} />
  }
}

function ObjectFill({ object }: ObjectProps<ShapeElement>) {
  const id = `paint-${useId()}`
  const { fill_gradient, fill_enabled } = object
  // Only an explicit false turns the fill off; a missing `fill_enabled` counts as on. A disabled
  // fill also wins over a gradient.
  if (!fill_gradient || fill_enabled === false)
    return <ShapeOutline object={object} fill={getFillColor(object)} />
  return (
    <>
      <GradientDefinition id={id} {...fill_gradient} />
      <ShapeOutline object={object} fill={`url(#${id})`} />
    </>
  )
}

function GradientDefinition({ id, type, angle, stops }: FillGradient & { id: string }) {
  const colorStops = stops.map(({ offset, color, opacity }, index) => (
    <stop key={index} offset={offset} stopColor={color} stopOpacity={opacity} />
  ))
  // The linear gradient runs from left to right through the middle and is turned around the centre
  // of the shape's bounding box. An angle of 90 therefore puts the first stop at the top and the
  // last at the bottom.
  return type === 'radial' ? (
    <radialGradient id={id}>{colorStops}</radialGradient>
  ) : (
    <linearGradient id={id} y1="50%" y2="50%" gradientTransform={`rotate(${angle || 0} .5 .5)`}>
      {colorStops}
    </linearGradient>
  )
}

function ObjectVectorPath({ object }: ObjectProps<PathElement>) {
  // An open path gets no fill, because SVG would otherwise fill the area between its two ends.
  const { closed, stroke, stroke_width, dash, gap } = object.path
  return (
    <path
      d={pathToSvgD(object)}
      fill={closed ? getFillColor(object) : 'none'}
      stroke={stroke}
      strokeWidth={stroke_width}
      strokeDasharray={strokeDashArray(dash, gap)}
      {...ROUND}
    />
  )
}

/**
 * SVG centres a stroke on the outline, so a border of width 3 extends 1.5 beyond the box. It
 * ignores the pointer, so that it doesn't intercept clicks meant for what lies below.
 */
function ObjectBorder({ object }: ObjectProps) {
  const { border } = object
  if (!border) return null
  return (
    <ShapeOutline
      object={object}
      fill="none"
      stroke={border.color}
      strokeWidth={border.width}
      strokeDasharray={strokeDashArray(border.dash, border.gap)}
      pointerEvents="none"
      {...ROUND}
    />
  )
}

const ROUND = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const

const getFillColor = ({ fill, fill_enabled }: DesignElement) =>
  fill_enabled === false ? 'none' : fill

type OutlineProps = { object: DesignElement } & SVGAttributes<SVGElement>

function ShapeOutline({ object, ...svgProps }: OutlineProps) {
  const { type, width, height } = object
  if (type === 'ellipse')
    return <ellipse cx={width / 2} cy={height / 2} rx={width / 2} ry={height / 2} {...svgProps} />
  // Types without a radius get square corners.
  const radius = 'radius' in object ? object.radius : 0
  return <rect width={width} height={height} rx={radius} {...svgProps} />
}
