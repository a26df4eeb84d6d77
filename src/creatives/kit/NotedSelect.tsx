import type { ReactNode } from 'react'
import './noted-select.css'

interface NotedSelectProps {
  /** A few words below the select field. They take up no space, so nothing around them moves. */
  note: string | false
  className?: string
  /** The select field. */
  children: ReactNode
}

export const NotedSelect = ({ note, className = '', children }: NotedSelectProps) => (
  <span className={`qv-noted-select ${className}`} data-noted={note ? '' : undefined}>
    {children}
    {note && <small>{note}</small>}
  </span>
)
