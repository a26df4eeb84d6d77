import type { ReactNode } from 'react'
import { drawIcon, type IconChoice } from '../../icons/index.ts'
import './badge.css'

export type Tone = 'neutral' | 'accent' | 'info' | 'success' | 'warning' | 'error'

interface BadgeProps {
  tone?: Tone | undefined
  icon?: IconChoice | undefined
  title?: string | undefined
  children: ReactNode
}

/** A word or a number about the thing beside it. */
export function Badge({ tone = 'neutral', icon, title, children }: BadgeProps) {
  return (
    <span className="qv-badge" data-tone={tone} title={title}>
      {icon && drawIcon(icon)}
      {children}
    </span>
  )
}
