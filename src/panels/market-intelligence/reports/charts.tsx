import type { CSSProperties } from 'react'
import { Donut } from '../../../kit/ui/index.ts'
import type { Share } from './sections.ts'

interface ChartProps {
  title: string
  shares: readonly Share[]
}

/** Vertical bar chart that shows the percentage above each bar. */
export function BarChart({ title, shares }: ChartProps) {
  if (shares.length === 0) return null
  const maxValue = Math.max(...shares.map(({ value }) => value))
  return (
    <figure className="qv-market-chart">
      <figcaption>{title}</figcaption>
      <ol className="qv-market-bars">
        {shares.map(({ name, value }) => (
          <li key={name} style={{ '--qv-share': value / (maxValue || 1) } as CSSProperties}>
            <small>{value}%</small>
            <i />
            <span>{name}</span>
          </li>
        ))}
      </ol>
    </figure>
  )
}

const COLORS = ['blue', 'pink', 'emerald', 'yellow', 'purple', 'teal', 'indigo', 'green']
const getChartColor = (index: number) => `var(--qv-cat-${COLORS[index % COLORS.length]})`

export function DonutChart({ title, shares }: ChartProps) {
  if (shares.length === 0) return null
  return (
    <figure className="qv-market-chart">
      <figcaption>{title}</figcaption>
      <div className="qv-market-shares">
        <Donut
          size={100}
          slices={shares.map((share, index) => ({ ...share, color: getChartColor(index) }))}
        />
        <ul className="qv-market-legend">
          {shares.map(({ name, value }, index) => (
            <li key={name} style={{ '--qv-share-color': getChartColor(index) } as CSSProperties}>
              {name}: <b>{value}%</b>
            </li>
          ))}
        </ul>
      </div>
    </figure>
  )
}
