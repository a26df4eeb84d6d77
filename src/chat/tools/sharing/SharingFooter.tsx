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

/** The footer of dialogs that select people, with their number and error messages. */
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
