import { useEffect, useState } from 'react'
import { useActionRunner, useLoad, usePoll } from '../../../kit/data/index.ts'
import {
  Button,
  IconButton,
  ActionError,
  StatisticCard,
  StatisticCards,
} from '../../../kit/ui/index.ts'
import { keepNoticeAboveComposer } from '../../../kit/ui/layers/keepNoticeAboveComposer.ts'
import { onAppEvent } from '../../../lib/events.ts'
import { loadReview, loadTesterReport, type QaReview } from '../qa/reviews.ts'
import { ReportChatConcernForm } from './ReportChatConcernForm.tsx'
import { QaReviewDetails } from './QaReviewDetails.tsx'
import { isInspectorRequested, useRequestedReview } from './inspectorRequests.ts'
import { ReturnToSuperAdminButton } from './ReturnToSuperAdminButton.tsx'
import {
  loadConversationTurns,
  getTurnRequestId,
  getResponseAccuracyState,
  type QaTrajectoryTurn,
} from './trajectory.ts'
import { ConversationTurnCard } from './ConversationTurnCard.tsx'
import './inspector.css'

interface QaReplayReviewOverlayProps {
  threadId: number | null
}

interface FlaggedTurn {
  key: string
  turn: QaTrajectoryTurn
  threadId: number
}

/**
 * The QA Inspector, whose title is "Live Thread Inspector". Shows how the assistant's responses in a
 * conversation were created. Also contains the button that ends the impersonation and returns to the
 * super admin pages.
 */
export default function QaReplayReviewOverlay({ threadId }: QaReplayReviewOverlayProps) {
  const [isOpen, setOpen] = useState(() => isInspectorRequested())
  /** The displayed review. Reporting a concern about a turn creates one. */
  const [review, setReview] = useState<QaReview | null>(null)
  /** The turn for which the form for reporting a concern is open. */
  const [flaggedTurn, setFlaggedTurn] = useState<FlaggedTurn | null>(null)
  const action = useActionRunner()

  const trajectory = useLoad(
    ['qa trajectory', threadId],
    (signal) => loadConversationTurns(threadId ?? 0, signal),
    { enabled: isOpen && threadId !== null },
  )
  // Background refreshes don't show errors, so reload the turns after a failed one.
  usePoll(() => trajectory.refreshInBackground().catch(() => trajectory.reload()), {
    everyMs: 5000,
    enabled: isOpen && threadId !== null,
  })
  const testerReport = useLoad(
    ['qa tester report', threadId],
    (signal) => loadTesterReport(threadId, signal),
    { enabled: isOpen },
  )

  useRequestedReview((reviewId) => {
    setOpen(true)
    void action.run('open', async () => {
      setReview(await loadReview(reviewId))
      setFlaggedTurn(null)
    })
  })
  useEffect(() => onAppEvent('qv:sa-returning', () => setOpen(false)), [])

  const turns = trajectory.data?.turns ?? []
  const countTurnsWithAccuracyState = (state: string) =>
    turns.filter((turn) => getResponseAccuracyState(turn) === state).length
  const contradictedCount = countTurnsWithAccuracyState('contradicted')
  const showReviewAndReloadReport = (updatedReview: QaReview) => {
    setReview(updatedReview)
    void testerReport.reload()
  }
  return (
    <>
      {/* Hide the inspector instead of unmounting it, so that the text of a new concern is kept. */}
      <section
        ref={keepNoticeAboveComposer}
        className="qv-inspector qv-shape-container"
        aria-label="Live Thread Inspector"
        hidden={!isOpen}
      >
        <header data-qv-panel-controls="">
          <div>
            <h2>Live Thread Inspector</h2>
            <small>
              Thread {threadId ?? 'not created'} · correlation{' '}
              {trajectory.data?.correlation_confidence || 'unknown'}
            </small>
          </div>
          <IconButton
            icon="refresh"
            label="Refresh"
            busy={trajectory.refreshing}
            onClick={() => void trajectory.reload()}
          />
          <IconButton
            icon="close"
            label="Close panel"
            title="Close"
            onClick={() => setOpen(false)}
          />
        </header>
        <StatisticCards className="qv-inspector-figures">
          <StatisticCard
            label="SUPPORTED"
            tone="success"
            value={countTurnsWithAccuracyState('supported')}
          />
          <StatisticCard label="CONTRADICTED" tone="error" value={contradictedCount} />
          <StatisticCard
            label="UNKNOWN"
            tone="warning"
            value={countTurnsWithAccuracyState('unknown')}
          />
        </StatisticCards>
        {testerReport.data?.counts && (
          <small>
            Flagged session reviews: {testerReport.data.counts.total} · human decisions remain
            authoritative
          </small>
        )}
        <div className="qv-inspector-body">
          {trajectory.loading && <p role="status">Loading correlated evidence…</p>}
          <ActionError>{action.error}</ActionError>
          {trajectory.error && <p className="qv-inspector-error">{trajectory.error}</p>}
          {threadId === null && <p>Start a DEV test thread to inspect its trajectory.</p>}
          {turns.map((turn, index) => {
            const key = turn.user.id || getTurnRequestId(turn) || `turn ${index}`
            return (
              <ConversationTurnCard
                key={key}
                turn={turn}
                number={index + 1}
                onFlag={() => {
                  if (threadId !== null) setFlaggedTurn({ key, turn, threadId })
                  setReview(null)
                }}
              />
            )
          })}
          {flaggedTurn && flaggedTurn.threadId === threadId && (
            <ReportChatConcernForm
              key={flaggedTurn.key}
              turn={flaggedTurn.turn}
              threadId={flaggedTurn.threadId}
              onReviewed={showReviewAndReloadReport}
              onCancel={() => setFlaggedTurn(null)}
            />
          )}
          {review && (
            <QaReviewDetails
              key={review.uuid}
              review={review}
              onChanged={showReviewAndReloadReport}
            />
          )}
        </div>
      </section>
      <div ref={keepNoticeAboveComposer} className="qv-inspector-ways">
        <ReturnToSuperAdminButton
          inspectorAction={action}
          // Open the inspector, which shows the error. Otherwise, super admins might not notice that
          // they are still impersonating the user.
          onFailed={() => setOpen(true)}
        />
        <Button
          aria-expanded={isOpen}
          title="Super Admin QA trace inspector"
          onClick={() => setOpen(!isOpen)}
        >
          QA Trace{contradictedCount > 0 && ` • ${contradictedCount} red`}
        </Button>
      </div>
    </>
  )
}
