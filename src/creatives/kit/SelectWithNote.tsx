import type { ReactNode } from 'react'
import './noted-select.css'

interface NotedSelectProps {
  /** Short note that is displayed inside the select field, below the selected option. */
  note: string | false
  className?: string
  /** The select field. */
  children: ReactNode
}

export const SelectWithNote = ({ note, className = '', children }: NotedSelectProps) => (
  <span className={`qv-noted-select ${className}`} data-noted={note ? '' : undefined}>
    {children}
    {note && <small>{note}</small>}
  </span>
)
