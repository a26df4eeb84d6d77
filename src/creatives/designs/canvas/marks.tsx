import type { SVGAttributes } from 'react'

/**
 * Colors of the lines and handles that the editor draws above the design. Each has two tones to be
 * visible on any background, so they are the same in every theme.
 */
export const MARK_COLORS = {
  selection: '#1f6feb',
  /** For lines that are being drawn or edited. */
  drawn: '#ff7d24',
  guide: '#0b93a7',
  halo: '#ffffff',
} as const

interface MarkLineProps {
  d: string
  color: string
}

/**
 * A thin line with a white outline that is drawn on top of the design. Its width on the screen is
 * the same at every zoom level.
 */
export const MarkLine = ({ d, color }: MarkLineProps) => (
  <g fill="none" pointerEvents="none">
    <path
      d={d}
      stroke={MARK_COLORS.halo}
      strokeWidth={3.5}
      strokeOpacity={0.75}
      {...NON_SCALING_STROKE}
    />
    <path d={d} stroke={color} strokeWidth={1.5} {...NON_SCALING_STROKE} />
  </g>
)

/** SVG properties that keep the width of a line the same at every zoom. */
export const NON_SCALING_STROKE = { vectorEffect: 'non-scaling-stroke' } as const

interface GripProps extends SVGAttributes<SVGGElement> {
  x: number
  y: number
  /** Zoom of the canvas, as screen pixels for each pixel of the page. */
  scale: number
  /** Half the width of the handle's visible shape, in screen pixels. */
  size: number
  markColor: string
  isRound?: boolean
  isFilled?: boolean
  /**
   * Direction in which the handle's touch target is shifted, so that it doesn't cover the object.
   * `[-1, -1]` is to the top left.
   */
  touchOffset?: readonly [number, number]
}

/** A drag handle. Its touch target is larger than its visible shape. */
export function DragHandle(props: GripProps) {
  const {
    x,
    y,
    scale,
    size: radius,
    markColor,
    isRound,
    isFilled,
    touchOffset = [0, 0],
    ...rest
  } = props
  const half = radius / scale
  const appearance = {
    fill: isFilled ? markColor : MARK_COLORS.halo,
    stroke: markColor,
    strokeWidth: 1.5,
    ...NON_SCALING_STROKE,
  }
  const touchRadius = (radius + 5) / scale
  return (
    <g {...rest}>
      <circle
        className="qv-canvas-reach"
        cx={x + (touchOffset[0] * radius) / scale}
        cy={y + (touchOffset[1] * radius) / scale}
        r={touchRadius}
        fill="transparent"
      />
      {isRound ? (
        <circle cx={x} cy={y} r={half} {...appearance} />
      ) : (
        <rect x={x - half} y={y - half} width={2 * half} height={2 * half} {...appearance} />
      )}
    </g>
  )
}
