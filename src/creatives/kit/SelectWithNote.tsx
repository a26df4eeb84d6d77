import type { ReactNode } from 'react'
import './noted-select.css'

interface NotedSelectProps {
  /**
   * Short note below the select field. It takes up no space, so that it doesn't move the content
   * around it.
   */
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
