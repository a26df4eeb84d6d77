import type { ReactNode } from 'react'
import { Button, DialogFooter, Notice } from '../../../kit/ui/index.ts'

interface SharingFooterProps {
  /** Number of selected people. */
  count: number
  errorMessage: string | null
  onRetry: () => void
  busy: boolean
  onCancel: () => void
  /** The button that shares or saves. */
  children: ReactNode
}

/**
 * Footer of dialogs in which the user selects people. Shows how many are selected, and an error
 * message if there is one.
 */
export function SharingFooter(props: SharingFooterProps) {
  const { count, errorMessage, onRetry, busy, onCancel, children } = props
  return (
    <DialogFooter>
      {errorMessage && (
        <Notice tone="error" onRetry={onRetry}>
          {errorMessage}
        </Notice>
      )}
      <span className="qv-people-count">
        {count} {count === 1 ? 'person' : 'people'} selected
      </span>
      <Button disabled={busy} onClick={onCancel}>
        Cancel
      </Button>
      {children}
    </DialogFooter>
  )
}
