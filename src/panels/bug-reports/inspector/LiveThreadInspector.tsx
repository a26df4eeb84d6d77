/*
 * Displays the turns of a conversation with counts of their accuracy states, and lets the user
 * turn a suspicious one into a review. The turns and the action come from the parent, while the
 * flagged turn, the displayed review and the tester report belong to this component. Flagging a
 * turn opens the form, and the form's result becomes the displayed review. A review can also
 * arrive through a link or an event, which opens the inspector by itself.
 */
import { useState } from 'react'
import { useLoad, type Action, type Loaded } from '../../../kit/data/index.ts'
import { ActionError, IconButton, StatisticCard, StatisticCards } from '../../../kit/ui/index.ts'
import { keepNoticeAboveComposer } from '../../../kit/ui/layers/keepNoticeAboveComposer.ts'
import { loadReview, loadTesterReport, type QaReview } from '../qa/reviews.ts'
import { ConversationTurnCard } from './ConversationTurnCard.tsx'
import { useRequestedReview } from './inspectorRequests.ts'
import { QaReviewDetails } from './QaReviewDetails.tsx'
import { ReportChatConcernForm } from './ReportChatConcernForm.tsx'
import {
  countTurnsWithAccuracyState,
  getTurnRequestId,
  type QaTrajectory,
  type QaTrajectoryTurn,
} from './trajectory.ts'

interface LiveThreadInspectorProps {
  /** The open conversation, or null if it's a new one without messages. */
  threadId: number | null
  /** The turns of the conversation. */
  trajectory: Loaded<QaTrajectory>
  /**
   * Shared with the button that ends the impersonation, so an error of that request is displayed
   * here too.
   */
  action: Action
  isOpen: boolean
  onOpen: () => void
  onClose: () => void
}

/**
 * The thread id is stored with the turn because the open conversation can change while a turn is
 * flagged. The form is rendered only while both ids are equal, so a concern can't be reported for
 * the wrong conversation.
 */
interface FlaggedTurn {
  key: string
  turn: QaTrajectoryTurn
  threadId: number
}

/**
 * Shows how the assistant's responses in a conversation were created. If one looks wrong, the user
 * can flag its turn and report a concern about it, which creates a review.
 */
export function LiveThreadInspector(props: LiveThreadInspectorProps) {
  const { threadId, trajectory, action, isOpen, onOpen, onClose } = props
  /** The turn for which the form for reporting a concern is open. */
  const [flaggedTurn, setFlaggedTurn] = useState<FlaggedTurn | null>(null)
  const [review, setReview] = useState<QaReview | null>(null)
  // Waits until the inspector is open, so a closed inspector doesn't request the report.
  const testerReport = useLoad(
    ['qa tester report', threadId],
    (signal) => loadTesterReport(threadId, signal),
    { enabled: isOpen },
  )
  useRequestedReview((reviewId) => {
    // Opens the inspector before loading, so that an error of the request is visible.
    onOpen()
    void action.run('open', async () => {
      // Both states change only after the review has loaded. If loading fails, an open concern
      // form and its text stay in place.
      setReview(await loadReview(reviewId))
      setFlaggedTurn(null)
    })
  })
  // Used for new reviews and for changed ones. The report is reloaded because its total can change
  // with them. The flagged turn isn't cleared, so the form stays open above the new review.
  const showReviewAndReloadReport = (updatedReview: QaReview) => {
    setReview(updatedReview)
    void testerReport.reload()
  }
  return (
    // Hide the inspector instead of unmounting it, so that the text of a new concern is kept.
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
        <IconButton icon="close" label="Close panel" title="Close" onClick={onClose} />
      </header>
      <StatisticCards className="qv-inspector-figures">
        <StatisticCard
          label="SUPPORTED"
          tone="success"
          value={countTurnsWithAccuracyState(trajectory.data, 'supported')}
        />
        <StatisticCard
          label="CONTRADICTED"
          tone="error"
          value={countTurnsWithAccuracyState(trajectory.data, 'contradicted')}
        />
        <StatisticCard
          label="UNKNOWN"
          tone="warning"
          value={countTurnsWithAccuracyState(trajectory.data, 'unknown')}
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
        {trajectory.data?.turns.map((turn, index) => {
          // Prefers ids to the position, because the position of a turn shifts when older turns
          // drop out of the loaded window. Without any id, the first turn gets the key "turn 0",
          // although its card says "Turn 1". The form uses the same key, so flagging another turn
          // starts with a new form instead of keeping the text for the previous one.
          const key = turn.user.id || getTurnRequestId(turn) || `turn ${index}`
          return (
            <ConversationTurnCard
              key={key}
              turn={turn}
              number={index + 1}
              onFlag={() => {
                // A review on display is cleared, so that it isn't mistaken for a review of the
                // turn that was just flagged.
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
  )
}
