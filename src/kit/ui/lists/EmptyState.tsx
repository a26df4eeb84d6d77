import type { ReactNode } from 'react'
import { renderIcon, type IconChoice } from '../../icons/index.ts'
import './empty-state.css'

export interface EmptyStateProps {
  icon?: IconChoice | undefined
  title: string
  /** A sentence that says what to do next. */
  text?: ReactNode
  /** The button for the next step. */
  action?: ReactNode
}

export function EmptyState({ icon, title, text, action }: EmptyStateProps) {
  return (
    <div className="qv-empty">
      {icon && renderIcon(icon)}
      <strong>{title}</strong>
      {text && <p>{text}</p>}
      {action}
    </div>
  )
}
