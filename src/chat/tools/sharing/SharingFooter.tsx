import type { ReactNode } from 'react'
import { Button, DialogFooter, Notice } from '../../../kit/ui/index.ts'

interface SharingFooterProps {
  /** How many people are chosen. */
  count: number
  problem: string | null
  onRetry: () => void
  busy: boolean
  onCancel: () => void
  /** The button that shares. */
  children: ReactNode
}

/** The end of a dialog in which people are chosen: whom it is about, and what went wrong. */
export function SharingFooter(props: SharingFooterProps) {
  const { count, problem, onRetry, busy, onCancel, children } = props
  return (
    <DialogFooter>
      {problem && (
        <Notice tone="error" onRetry={onRetry}>
          {problem}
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
