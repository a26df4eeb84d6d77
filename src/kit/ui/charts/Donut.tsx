import type { ReactNode } from 'react'
import './donut.css'

interface Slice {
  name: string
  value: number
  /** The color of the slice: a token such as `var(--qv-cat-teal)`, or the color of a record. */
  color: string
}

interface DonutProps {
  slices: readonly Slice[]
  /** The value of the whole ring. Defaults to the sum of the slices. */
  total?: number | undefined
  /** Width and height of the chart in pixels. */
  size?: number
  /** Content in the center, such as the total. */
  children?: ReactNode
}

/** A ring chart, clockwise from the top. It needs a legend next to it. */
export function Donut({ slices, total, size = 160, children }: DonutProps) {
  const arcs = getDonutArcs(slices, total)
  return (
    <div className="qv-donut" style={{ width: size, height: size }}>
      <svg
        viewBox="0 0 140 140"
        role="img"
        aria-label={arcs.map(formatNameAndPercent).join(', ') || 'Empty'}
      >
        <circle cx={70} cy={70} r={60} />
        {arcs.map((arc) => (
          <circle
            key={arc.name}
            cx={70}
            cy={70}
            r={60}
            pathLength={1}
            style={{ stroke: arc.color }}
            strokeDasharray={`${arc.share} 1`}
            strokeDashoffset={-arc.start}
          >
            <title>{formatNameAndPercent(arc)}</title>
          </circle>
        ))}
      </svg>
      {children && <div>{children}</div>}
    </div>
  )
}

interface Arc extends Slice {
  start: number
  share: number
}

function getDonutArcs(slices: readonly Slice[], total?: number): Arc[] {
  const visibleSlices = slices.filter(({ value }) => value > 0)
  const totalValue = total ?? visibleSlices.reduce((sum, { value }) => sum + value, 0)
  if (totalValue <= 0) return []
  let start = 0
  return visibleSlices.map((slice) => {
    const arc = { ...slice, start, share: slice.value / totalValue }
    start += arc.share
    return arc
  })
}

const formatNameAndPercent = ({ name, share }: Arc) => `${name} ${Math.round(share * 100)}%`
