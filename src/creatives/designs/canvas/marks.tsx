import type { SVGAttributes } from 'react'

/**
 * What lies over the artwork is no part of it. Two tones show on any colour, so they are the same in
 * every theme.
 */
export const MARKS = {
  selection: '#1f6feb',
  /** What is drawn or edited. */
  drawn: '#ff7d24',
  guide: '#0b93a7',
  halo: '#ffffff',
} as const

interface MarkLineProps {
  d: string
  colour: string
}

/** A thin line, however large the page is drawn. */
export const MarkLine = ({ d, colour }: MarkLineProps) => (
  <g fill="none" pointerEvents="none">
    <path d={d} stroke={MARKS.halo} strokeWidth={3.5} strokeOpacity={0.75} {...ON_SCREEN} />
    <path d={d} stroke={colour} strokeWidth={1.5} {...ON_SCREEN} />
  </g>
)

/** Its width is meant in pixels of the screen. */
export const ON_SCREEN = { vectorEffect: 'non-scaling-stroke' } as const

interface GripProps extends SVGAttributes<SVGGElement> {
  x: number
  y: number
  /** Pixels of the screen for one of the page. */
  scale: number
  /** Half its size on the screen. */
  size: number
  colour: string
  isRound?: boolean
  isFilled?: boolean
  /** To which side fingers find more of it, so that what lies on the other side stays free. */
  away?: readonly [number, number]
}

/** Something to drag, with more around it than is seen. */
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
