import type { ReactNode } from 'react'
import { classes } from '../classes.ts'
import './opener.css'

interface OpenerProps {
  /** Opens the thing; without it there is nothing to press. */
  onOpen: (() => void) | undefined
  selected?: boolean
  className?: string
  children: ReactNode
}

/** The words of a row or card, which all of it presses, save for what else it holds. */
export function Opener({ onOpen, selected = false, className, children }: OpenerProps) {
  if (!onOpen) return className ? <div className={className}>{children}</div> : children
  return (
    <button
      type="button"
      className={classes('qv-opener', className)}
      aria-current={selected || undefined}
      onClick={onOpen}
    >
      {children}
    </button>
  )
}
