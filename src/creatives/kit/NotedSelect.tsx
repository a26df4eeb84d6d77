import type { ReactNode } from 'react'
import './noted-select.css'

interface NotedSelectProps {
  /** A few words below the choice. They take no room, so nothing beside or below moves. */
  note: string | false
  className?: string
  /** The list to choose from. */
  children: ReactNode
}

export const NotedSelect = ({ note, className = '', children }: NotedSelectProps) => (
  <span className={`qv-noted-select ${className}`} data-noted={note ? '' : undefined}>
    {children}
    {note && <small>{note}</small>}
  </span>
)
