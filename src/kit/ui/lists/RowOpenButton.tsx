import { ChevronRight } from 'lucide-react'
import type { ReactNode } from 'react'
import { joinClassNames } from '../joinClassNames.ts'
import './opener.css'

interface RowOpenButtonProps {
  /** Opens the entry. If undefined, the text is displayed without a button. */
  onOpen: (() => void) | undefined
  /** Accessible name if the text alone doesn't say what a click does. */
  label?: string | undefined
  selected?: boolean
  pressed?: boolean | undefined
  /**
   * Whether the content that the button expands is visible. Put an `ExpandIcon` after the text of
   * such a button.
   */
  expanded?: boolean | undefined
  className?: string
  children: ReactNode
}

/**
 * The text of a row or card, as a button. A click anywhere on the row or card counts as a click on
 * it, except on other controls.
 */
export function RowOpenButton(props: RowOpenButtonProps) {
  const { onOpen, label, selected = false, pressed, expanded, className, children } = props
  if (!onOpen) return className ? <div className={className}>{children}</div> : children
  return (
    <button
      type="button"
      className={joinClassNames('qv-opener', className)}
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

export const ExpandIcon = () => (
  <ChevronRight className="qv-fold-mark" size={16} strokeWidth={1.8} aria-hidden="true" />
)
