import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { classes } from '../classes.ts'
import './opener.css'

interface OpenerProps {
  /** Opens the thing; without it there is nothing to press. */
  onOpen: (() => void) | undefined
  /** What it is called for those who hear it, where its words alone don't say what a press does. */
  label?: string | undefined
  selected?: boolean
  pressed?: boolean | undefined
  /** For words that unfold something: whether it is there. Put a `FoldMark` behind them. */
  expanded?: boolean | undefined
  className?: string
  children: ReactNode
}

/** The words of a row or card, which all of it presses, save for what else it holds. */
export function Opener(props: OpenerProps) {
  const { onOpen, label, selected = false, pressed, expanded, className, children } = props
  if (!onOpen) return className ? <div className={className}>{children}</div> : children
  return (
    <button
      type="button"
      className={classes('qv-opener', className)}
      aria-label={label}
      aria-current={selected || undefined}
      aria-pressed={pressed}
      aria-expanded={expanded}
      onClick={onOpen}
    >
      {children}
    </button>
  )
}

export const FoldMark = () => (
  <ChevronRight className="qv-fold-mark" size={16} strokeWidth={1.8} aria-hidden="true" />
)
