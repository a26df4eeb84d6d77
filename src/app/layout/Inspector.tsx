import { useStore } from '../../kit/data/index.ts'
import { ErrorBoundary } from '../../kit/ui/index.ts'
import { QaReplayReviewOverlay } from '../../panels/bug-reports/index.ts'
import { useApp } from '../state/useApp.ts'

/** Tools for super admins who are impersonating another user. No one else loads their code. */
export function Inspector() {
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
