import type { DesignElement } from '../../document/records.ts'
import { pathToSvgD } from '../../render/strokes.ts'
import { NON_SCALING_STROKE } from './marks.tsx'

/**
 * Minimum width of the clickable area of a line, in screen pixels. Thinner lines are hard to hit.
 */
const MIN_LINE_WIDTH = 12

/** Makes the invisible parts of an object clickable, such as the inside of a hollow shape. */
export function ObjectHitArea({ object }: { object: DesignElement }) {
  const { type, width, height, fill_enabled, border } = object
  // Make the whole box of a text or picture clickable, including the gaps between letters and
  // pictures that are still loading.
  if (type === 'text' || type === 'image')
    return <rect width={width} height={height} fill="transparent" />
  if (type === 'path') {
    const isHollow = object.path.closed && fill_enabled === false
    return (
      <path
        d={pathToSvgD(object)}
        fill={isHollow ? 'transparent' : 'none'}
        stroke="transparent"
        strokeWidth={MIN_LINE_WIDTH}
        strokeLinecap="round"
        strokeLinejoin="round"
        {...NON_SCALING_STROKE}
      />
    )
  }
  if (fill_enabled !== false) return null
  const areaProps = { fill: 'transparent', stroke: 'transparent', strokeWidth: border?.width ?? 0 }
  return type === 'ellipse' ? (
    <ellipse cx={width / 2} cy={height / 2} rx={width / 2} ry={height / 2} {...areaProps} />
  ) : (
    <rect width={width} height={height} rx={object.radius} {...areaProps} />
  )
}
