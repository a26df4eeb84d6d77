import type { ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import { joinAdjacentTexts } from './joinAdjacentTexts.ts'
import './badge.css'

/** The colors of a badge. The last four are for the severity of a finding. */
export type Tone =
  | 'neutral'
  | 'accent'
  | 'info'
  | 'success'
  | 'warning'
  | 'error'
  | 'critical'
  | 'high'
  | 'medium'
  | 'low'

interface BadgeProps {
  tone?: Tone | undefined
  icon?: IconChoice | undefined
  title?: string | undefined
  /** Whether the badge has a background even in lists, where other badges have none. */
  pill?: boolean
  children: ReactNode
}

/** A short text, such as a status or a count, that describes the element next to it. */
export function Badge({ tone = 'neutral', icon, title, pill = false, children }: BadgeProps) {
  return (
    <span className="qv-badge" data-tone={tone} data-pill={pill || undefined} title={title}>
      {icon && renderIcon(icon)}
      {joinAdjacentTexts(children)}
    </span>
  )
}
