import { useLayoutEffect, useRef } from 'react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import { Button, IconButton, rowFocusProps } from '../../../kit/ui/index.ts'
import { BackgroundWorkRow } from './BackgroundWorkRow.tsx'
import { BackgroundWorkRowReveal, useAnimatedWorkRows } from './leavingRows.tsx'
import { useBackgroundWork } from './useBackgroundWork.ts'
import { isActiveWork } from './work.ts'
import './background-work.css'

interface BackgroundWorkListProps {
  onView: (threadId: number) => void
  onEmailReview: (runUuid: string) => void
}

/** Tasks that the service is working on for the user. Collapsed while there are none. */
export default function BackgroundWorkList(handlers: BackgroundWorkListProps) {
  const work = useBackgroundWork()
  const { items, error, notice, actionError, isCancellingAll } = work
  const activeCount = items.filter(isActiveWork).length
  const rows = useAnimatedWorkRows(items)
  const isOpen = items.length > 0 || Boolean(error || notice || actionError)
  const refreshButton = useRef<HTMLButtonElement>(null)
  useLayoutEffect(() => {
    // If the focused element has just been collapsed, focus the refresh button, because clicking it
    // by accident does no harm.
    const isFocusInCollapsedPart = document.activeElement?.matches('.qv-background-work [inert] *')
    if (isFocusInCollapsedPart) refreshButton.current?.focus()
  })
  return (
    <AnimatedCollapse open={isOpen} keepMounted>
      <section className="qv-background-work" aria-label="Background work" {...rowFocusProps}>
        <header>
          <h3>
            In progress
            {activeCount > 0 && ` · ${activeCount}`}
          </h3>
          {(actionError || items.some((item) => item.can_cancel)) && (
            <Button
              tone="quiet"
              size="small"
              icon="close"
              title="Cancel all your active document, research and collection tasks"
              busy={isCancellingAll}
              onClick={() => void work.cancelAll()}
            >
              {isCancellingAll ? 'Cancelling…' : 'Cancel all'}
            </Button>
          )}
          <IconButton
            ref={refreshButton}
            icon="refresh"
            label="Refresh background status"
            busy={work.isRefreshing}
            onClick={work.refresh}
          />
        </header>
        <AnimatedCollapse open={Boolean(notice || actionError)} aria-live="polite">
          <div className="qv-background-notice">
            {notice && <p>{notice}</p>}
            {actionError && <p role="alert">{actionError}</p>}
            <IconButton icon="close" label="Dismiss notice" onClick={work.clearNotice} />
          </div>
        </AnimatedCollapse>
        {error && <output>{error}</output>}
        <ul className="qv-background-rows" {...rowFocusProps}>
          {rows.map(({ item, isLeaving, isNew }) => (
            <li key={item.id}>
              <BackgroundWorkRowReveal isNew={isNew} isLeaving={isLeaving}>
                <BackgroundWorkRow
                  {...handlers}
                  item={item}
                  receivedAt={work.receivedAt}
                  disabled={isCancellingAll}
                  // Keep a dismissed task busy until its row is removed. The row has already
                  // collapsed on click, and would otherwise expand and collapse again.
                  isBusy={work.busyIds.includes(item.id) || (isLeaving && !item.can_cancel)}
                  onAct={(action) => void work.cancelOrDismiss(item.id, action)}
                />
              </BackgroundWorkRowReveal>
            </li>
          ))}
        </ul>
      </section>
    </AnimatedCollapse>
  )
}
