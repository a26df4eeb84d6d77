import { useStore } from '../../kit/data/index.ts'
import { ErrorBoundary } from '../../kit/ui/index.ts'
import { QaReplayReviewOverlay } from '../../panels/bug-reports/index.ts'
import { useApp } from '../state/useApp.ts'

/** For super admins who look at the app as somebody else; nobody else loads any of it. */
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
