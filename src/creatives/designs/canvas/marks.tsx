import type { SVGAttributes } from 'react'

/**
 * Colors of the marks above the artwork. Each mark has two tones, so that it is visible on any
 * background. The colors are therefore the same in every theme.
 */
export const MARKS = {
  selection: '#1f6feb',
  /** For lines that are being drawn or edited. */
  drawn: '#ff7d24',
  guide: '#0b93a7',
  halo: '#ffffff',
} as const

interface MarkLineProps {
  d: string
  colour: string
}

/** A thin line that has the same width at every zoom. */
export const MarkLine = ({ d, colour }: MarkLineProps) => (
  <g fill="none" pointerEvents="none">
    <path d={d} stroke={MARKS.halo} strokeWidth={3.5} strokeOpacity={0.75} {...ON_SCREEN} />
    <path d={d} stroke={colour} strokeWidth={1.5} {...ON_SCREEN} />
  </g>
)

/** Makes the stroke width count in screen pixels at any zoom level. */
export const ON_SCREEN = { vectorEffect: 'non-scaling-stroke' } as const

interface GripProps extends SVGAttributes<SVGGElement> {
  x: number
  y: number
  /** Screen pixels for each pixel of the page. */
  scale: number
  /** Half the visible size, in screen pixels. */
  size: number
  colour: string
  isRound?: boolean
  isFilled?: boolean
  /**
   * Direction in which the touch target is shifted, so that it doesn't cover the object. `[-1, -1]`
   * is to the top left.
   */
  away?: readonly [number, number]
}

/** A drag handle. Its touch target is larger than its visible shape. */
export function Grip(props: GripProps) {
  const { x, y, scale, size, colour, isRound, isFilled, away = [0, 0], ...rest } = props
  const half = size / scale
  const look = {
    fill: isFilled ? colour : MARKS.halo,
    stroke: colour,
    strokeWidth: 1.5,
    ...ON_SCREEN,
  }
  const reach = (size + 5) / scale
  return (
    <g {...rest}>
      <circle
        className="qv-canvas-reach"
        cx={x + (away[0] * size) / scale}
        cy={y + (away[1] * size) / scale}
        r={reach}
        fill="transparent"
      />
      {isRound ? (
        <circle cx={x} cy={y} r={half} {...look} />
      ) : (
        <rect x={x - half} y={y - half} width={2 * half} height={2 * half} {...look} />
      )}
    </g>
  )
}
