import { useStore } from '../../kit/data/index.ts'
import { ErrorBoundary } from '../../kit/ui/index.ts'
import { QaReplayReviewOverlay } from '../../panels/bug-reports/index.ts'
import { useApp } from '../state/useApp.ts'

/**
 * Shows the overlay for quality reviews to super admins who are impersonating another user. For
 * everyone else, its code isn't loaded.
 */
export function ChatQaReviewOverlay() {
  const { account, chat } = useApp()
  const canInspect = useStore(account, (state) => state.canInspect)
  const threadId = useStore(chat, (state) => state.threadId)
  return (
    canInspect && (
      <ErrorBoundary name="The inspector">
        <QaReplayReviewOverlay threadId={threadId} />
      </ErrorBoundary>
    )
  )
}
