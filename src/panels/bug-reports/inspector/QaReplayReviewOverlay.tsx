import { useEffect, useEffectEvent, useState } from 'react'
import { useActionRunner, useLoad, usePoll } from '../../../kit/data/index.ts'
import {
  Button,
  IconButton,
  ActionError,
  StatisticCard,
  StatisticCards,
} from '../../../kit/ui/index.ts'
import { keepNoticeAboveComposer } from '../../../kit/ui/layers/keepNoticeAboveComposer.ts'
import { storeSignInState } from '../../../lib/currentUser.ts'
import { emitAppEvent, onAppEvent } from '../../../lib/events.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { loadReview, loadTesterReport, type QaReview } from '../qa/reviews.ts'
import { ReportChatConcernForm } from './ReportChatConcernForm.tsx'
import { QaReviewDetails } from './QaReviewDetails.tsx'
import {
  loadConversationTurns,
  getTurnRequestId,
  getSuperAdminReturnPath,
  getResponseAccuracyState,
  type QaTrajectoryTurn,
} from './trajectory.ts'
import { ConversationTurnCard } from './ConversationTurnCard.tsx'
import './inspector.css'

interface QaReplayReviewOverlayProps {
  threadId: number | null
}

/**
 * Returns whether the page's URL asks to open the QA Inspector. Links from the super admin pages do
 * this, for a certain review (`qa_review`) or without one (`qa_live`).
 */
function isQaInspectorRequested(address: string): boolean {
  const query = new URL(address).searchParams
  return Boolean(query.get('qa_review')?.trim()) || query.get('qa_live') === '1'
}

interface FlaggedTurn {
  key: string
  turn: QaTrajectoryTurn
  threadId: number
}

const request = createHttpClient({ fallbackMessage: 'Return to Super Admin failed' })

/**
 * The QA Inspector. Shows how the assistant's responses in a conversation were created. Also
 * contains the button that ends the impersonation and returns to the super admin pages.
 */
export default function QaReplayReviewOverlay({ threadId }: QaReplayReviewOverlayProps) {
  const [returnPath] = useState(() => getSuperAdminReturnPath(location.href))
  const [isOpen, setOpen] = useState(() => isQaInspectorRequested(location.href))
  const [review, setReview] = useState<QaReview | null>(null)
  const [flaggedTurn, setFlaggedTurn] = useState<FlaggedTurn | null>(null)
  const action = useActionRunner()
  const isReturning = action.isBusy('return')

  const trajectory = useLoad(
    ['qa trajectory', threadId],
    (signal) => loadConversationTurns(threadId ?? 0, signal),
    { enabled: isOpen && threadId !== null },
  )
  // If `refresh` fails, call `reload`, because only `reload` shows errors.
  usePoll(() => trajectory.refreshInBackground().catch(() => trajectory.reload()), {
    everyMs: 5000,
    enabled: isOpen && threadId !== null,
  })
  const report = useLoad(
    ['qa tester report', threadId],
    (signal) => loadTesterReport(threadId, signal),
    {
      enabled: isOpen,
    },
  )

  const openReview = useEffectEvent((uuid: string) => {
    void action.run('open', async () => {
      setReview(await loadReview(uuid))
      setFlaggedTurn(null)
    })
  })
  useEffect(() => {
    const address = new URL(location.href)
    const { searchParams: query } = address
    const requestedReview = query.get('qa_review')?.trim()
    if (requestedReview) openReview(requestedReview)
    if (query.has('qa_review') || query.has('qa_live')) {
      query.delete('qa_review')
      query.delete('qa_live')
      history.replaceState(history.state, '', address)
    }
    const unsubscribers = [
      onAppEvent('qv:qa-replay-review', ({ uuid }) => {
        if (!uuid) return
        setOpen(true)
        openReview(uuid)
      }),
      onAppEvent('qv:sa-returning', () => setOpen(false)),
    ]
    return () => unsubscribers.forEach((stop) => stop())
  }, [])

  const returnToSuperAdmin = () =>
    void action.run('return', async () => {
      emitAppEvent('qv:sa-returning')
      const form = new FormData()
      form.set('return_to', returnPath)
      try {
        await request('/superadmin/stop-impersonation', {
          method: 'POST',
          form,
          headers: { Accept: 'text/html,application/xhtml+xml' },
          read: 'text',
        })
      } catch (failure) {
        // Open the inspector, which shows the error. Otherwise, super admins might not notice that
        // they are still impersonating the user.
        setOpen(true)
        throw failure
      }
      storeSignInState(false)
      location.replace(returnPath)
    })

  const turns = trajectory.data?.turns ?? []
  const countTurnsWithAccuracyState = (state: string) =>
    turns.filter((turn) => getResponseAccuracyState(turn) === state).length
  const contradictedCount = countTurnsWithAccuracyState('contradicted')
  const showReviewAndReloadReport = (updatedReview: QaReview) => {
    setReview(updatedReview)
    void report.reload()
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
        {report.data?.counts && (
          <small>
            Flagged session reviews: {report.data.counts.total} · human decisions remain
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
        {/* oxlint-disable-next-line qv/use-safe-version -- Ends a session, which "Back" can't undo. */}
        <Button
          tone="danger"
          busy={isReturning}
          title="End Live QA impersonation and return to the Super Admin screen"
          onClick={returnToSuperAdmin}
        >
          {isReturning ? 'Returning…' : '← Return to Super Admin'}
        </Button>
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
