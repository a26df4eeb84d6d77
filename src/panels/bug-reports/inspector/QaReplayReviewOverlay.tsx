import { useEffect, useEffectEvent, useState } from 'react'
import { useAction, useLoad, usePoll } from '../../../kit/data/index.ts'
import { Button, IconButton, Refusal, Stat, Stats } from '../../../kit/ui/index.ts'
import { stayAboveComposer } from '../../../kit/ui/layers/stayAboveComposer.ts'
import { noteUser } from '../../../lib/currentUser.ts'
import { announce, listen } from '../../../lib/events.ts'
import { createClient } from '../../../lib/http.ts'
import { loadReview, loadTesterReport, type QaReview } from '../qa/reviews.ts'
import { ConcernForm } from './ConcernForm.tsx'
import { ReviewBox } from './ReviewBox.tsx'
import {
  loadTrajectory,
  requestIdOf,
  returnPathIn,
  responseTruth,
  type QaTrajectoryTurn,
} from './trajectory.ts'
import { TurnCard } from './TurnCard.tsx'
import './inspector.css'

interface QaReplayReviewOverlayProps {
  threadId: number | null
}

/** Links from the super admin pages can open a certain review, or just the inspector. */
function isWantedIn(address: string): boolean {
  const query = new URL(address).searchParams
  return Boolean(query.get('qa_review')?.trim()) || query.get('qa_live') === '1'
}

interface FlaggedTurn {
  key: string
  turn: QaTrajectoryTurn
  threadId: number
}

const request = createClient({ fallback: 'Return to Super Admin failed' })

/**
 * Shows how the responses of a conversation were created. Also contains the button that returns to
 * the super admin pages.
 */
export default function QaReplayReviewOverlay({ threadId }: QaReplayReviewOverlayProps) {
  const [returnPath] = useState(() => returnPathIn(location.href))
  const [isOpen, setOpen] = useState(() => isWantedIn(location.href))
  const [review, setReview] = useState<QaReview | null>(null)
  const [flagged, setFlagged] = useState<FlaggedTurn | null>(null)
  const action = useAction()
  const isReturning = action.isBusy('return')

  const trajectory = useLoad(
    ['qa trajectory', threadId],
    (signal) => loadTrajectory(threadId ?? 0, signal),
    { when: isOpen && threadId !== null },
  )
  // `refresh` doesn't show errors. If it fails, `reload` tries again and shows the reason.
  usePoll(() => trajectory.refresh(() => true).catch(() => trajectory.reload()), {
    everyMs: 5000,
    when: isOpen && threadId !== null,
  })
  const report = useLoad(
    ['qa tester report', threadId],
    (signal) => loadTesterReport(threadId, signal),
    {
      when: isOpen,
    },
  )

  const show = useEffectEvent((uuid: string) => {
    void action.run('open', async () => {
      setReview(await loadReview(uuid))
      setFlagged(null)
    })
  })
  useEffect(() => {
    const address = new URL(location.href)
    const { searchParams: query } = address
    const wanted = query.get('qa_review')?.trim()
    if (wanted) show(wanted)
    if (query.has('qa_review') || query.has('qa_live')) {
      query.delete('qa_review')
      query.delete('qa_live')
      history.replaceState(history.state, '', address)
    }
    const stops = [
      listen('qv:qa-replay-review', ({ uuid }) => {
        if (!uuid) return
        setOpen(true)
        show(uuid)
      }),
      listen('qv:sa-returning', () => setOpen(false)),
    ]
    return () => stops.forEach((stop) => stop())
  }, [])

  const goBack = () =>
    void action.run('return', async () => {
      announce('qv:sa-returning')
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
        // Otherwise, super admins could continue as someone else without noticing.
        setOpen(true)
        throw failure
      }
      noteUser(false)
      location.replace(returnPath)
    })

  const turns = trajectory.data?.turns ?? []
  const count = (state: string) => turns.filter((turn) => responseTruth(turn) === state).length
  const wrong = count('contradicted')
  const replace = (next: QaReview) => {
    setReview(next)
    void report.reload()
  }
  return (
    <>
      {/* Hidden instead of unmounted, to keep the text of a new concern. */}
      <section
        ref={stayAboveComposer}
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
        <Stats className="qv-inspector-figures">
          <Stat label="SUPPORTED" tone="success" value={count('supported')} />
          <Stat label="CONTRADICTED" tone="error" value={wrong} />
          <Stat label="UNKNOWN" tone="warning" value={count('unknown')} />
        </Stats>
        {report.data?.counts && (
          <small>
            Flagged session reviews: {report.data.counts.total} · human decisions remain
            authoritative
          </small>
        )}
        <div className="qv-inspector-body">
          {trajectory.loading && <p role="status">Loading correlated evidence…</p>}
          <Refusal>{action.error}</Refusal>
          {trajectory.error && <p className="qv-inspector-error">{trajectory.error}</p>}
          {threadId === null && <p>Start a DEV test thread to inspect its trajectory.</p>}
          {turns.map((turn, index) => {
            const key = turn.user.id || requestIdOf(turn) || `turn ${index}`
            return (
              <TurnCard
                key={key}
                turn={turn}
                number={index + 1}
                onFlag={() => {
                  if (threadId !== null) setFlagged({ key, turn, threadId })
                  setReview(null)
                }}
              />
            )
          })}
          {flagged && flagged.threadId === threadId && (
            <ConcernForm
              key={flagged.key}
              turn={flagged.turn}
              threadId={flagged.threadId}
              onReviewed={replace}
              onCancel={() => setFlagged(null)}
            />
          )}
          {review && <ReviewBox key={review.uuid} review={review} onChanged={replace} />}
        </div>
      </section>
      <div ref={stayAboveComposer} className="qv-inspector-ways">
        {/* oxlint-disable-next-line qv/harmless -- Ends a session, which "Back" can't undo. */}
        <Button
          tone="danger"
          busy={isReturning}
          title="End Live QA impersonation and return to the Super Admin screen"
          onClick={goBack}
        >
          {isReturning ? 'Returning…' : '← Return to Super Admin'}
        </Button>
        <Button
          aria-expanded={isOpen}
          title="Super Admin QA trace inspector"
          onClick={() => setOpen(!isOpen)}
        >
          QA Trace{wrong > 0 && ` • ${wrong} red`}
        </Button>
      </div>
    </>
  )
}
