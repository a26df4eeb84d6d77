import type { ComponentProps, ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import { classes } from '../classes.ts'
import type { Tone } from '../controls/Badge.tsx'
import { PlainList } from './PlainList.tsx'
import './stat.css'

interface StatProps {
  label: string
  value: ReactNode
  note?: ReactNode
  icon?: IconChoice | undefined
  tone?: Tone | undefined
  /** Shows what it counts. */
  onOpen?: (() => void) | undefined
  /** What it counts is shown. */
  selected?: boolean | undefined
}

/** One number and what it counts; stands in `Stats`. */
export function Stat({ label, value, note, icon, tone, onOpen, selected }: StatProps) {
  const content = (
    <>
      <span className="qv-stat-label">
        {icon && drawIcon(icon)}
        {label}
      </span>
      <strong>{value}</strong>
      {note && <small>{note}</small>}
    </>
  )
  return (
    <li className="qv-stat" data-tone={tone}>
      {onOpen ? (
        <button type="button" aria-pressed={selected ?? false} onClick={onOpen}>
          {content}
        </button>
      ) : (
        <div className="qv-shape-button">{content}</div>
      )}
    </li>
  )
}

interface StatsProps extends ComponentProps<'ul'> {
  /** Low ones leave room for the list below. */
  low?: boolean
  /** Their numbers are still to come: empty tiles keep the place. */
  awaited?: boolean
}

export const Stats = ({ low = false, awaited = false, className, ...rest }: StatsProps) => (
  <PlainList
    {...rest}
    className={classes('qv-stats', low && 'qv-stats-low', className)}
    aria-hidden={awaited || undefined}
    inert={awaited}
  />
)
