import { useState } from 'react'
import { useRunWithAlertAfterLeaving, type Loaded } from '../../../kit/data/index.ts'
import {
  Button,
  confirmAction,
  expandAncestorsAndScroll,
  HintText,
  List,
  Notice,
  Row,
  Toolbar,
} from '../../../kit/ui/index.ts'
import { emitAppEvent } from '../../../lib/events.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { CreativeTaskStep } from '../../kit/CreativeTaskStep.tsx'
import { useStudio } from '../../panel/useStudio.ts'
import DesignReview from '../review/DesignReview.tsx'
import { getDestinationLabel, revokeDesignHandoff, type Handoff } from './handoffs.ts'

interface PreviousHandoffsProps {
  history: Loaded<Handoff[]>
  busy: boolean
  /** Runs an action, and disables all other actions until it has finished. */
  runExclusive: (name: string, action: () => Promise<unknown>) => void
}

/**
 * Lists the handoffs of a design, which are its copies in other tools. Copies in projects can be
 * reviewed, and the project's access to them can be revoked.
 */
export function PreviousHandoffs({ history, busy, runExclusive }: PreviousHandoffsProps) {
  const { prefillChat, scope } = useStudio()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const [reviewedHandoff, setReviewedHandoff] = useState<Handoff | null>(null)

  const confirmAndRevokeAccess = (handoff: Handoff) => {
    if (confirmAction(REVOKE_QUESTION)) runExclusive('revoke', () => revokeAccess(handoff))
  }

  async function revokeAccess({ id }: Handoff) {
    // If this fails after the user has left, an alert shows the error.
    await runWithAlert('Artwork access', () => revokeDesignHandoff(scope, id))
    // The user may have opened or closed a review during the request.
    setReviewedHandoff((current) => (current?.id === id ? null : current))
    await history.reload()
    emitAppEvent('quorvin:resource-changed', {
      targets: ['projects'],
      event: { type: 'resource_changed' },
    })
  }

  const renderActions = (handoff: Handoff) => (
    <>
      {handoff.destination === 'newsletter' && (
        <Button
          size="small"
          tone="quiet"
          disabled={busy}
          onClick={() =>
            prefillChat(
              `Read local newsletter draft #${handoff.receipt.resource_id} and help me review it. Do not approve, push, schedule or send yet.`,
            )
          }
        >
          Review with Quorvin
        </Button>
      )}
      {handoff.destination === 'project' && !handoff.revoked_at && (
        <>
          <Button size="small" tone="quiet" onClick={() => setReviewedHandoff(handoff)}>
            Feedback &amp; approval
          </Button>
          <Button
            size="small"
            tone="quiet"
            disabled={busy}
            onClick={() => confirmAndRevokeAccess(handoff)}
          >
            Revoke artwork access
          </Button>
        </>
      )}
    </>
  )

  return (
    <>
      <CreativeTaskStep
        number={3}
        title="Previous copies"
        hint={[
          history.data && formatCountWithNoun(history.data.length, 'handoff'),
          'Check results or review shared artwork',
        ]
          .filter(Boolean)
          .join(' · ')}
      >
        <Toolbar>
          <Button
            tone="quiet"
            size="small"
            icon="refresh"
            busy={history.refreshing}
            onClick={() => void history.reload()}
          >
            Refresh history
          </Button>
        </Toolbar>
        {history.error && <Notice tone="error">{history.error}</Notice>}
        {history.data?.length === 0 && <HintText>No destination copies yet.</HintText>}
        <List>
          {history.data?.map((handoff) => (
            <Row
              key={handoff.id}
              title={`${getDestinationLabel(handoff.destination)} · revision ${handoff.revision}`}
              note={getHandoffNote(handoff)}
              actions={renderActions(handoff)}
            />
          ))}
        </List>
      </CreativeTaskStep>
      {reviewedHandoff && (
        <div key={reviewedHandoff.id} ref={expandAncestorsAndScroll} className="qv-shared-review">
          <Button onClick={() => setReviewedHandoff(null)}>Close shared review</Button>
          <DesignReview
            handoffId={reviewedHandoff.id}
            revision={reviewedHandoff.revision}
            onAsk={prefillChat}
          />
        </div>
      )}
    </>
  )
}

function getHandoffNote({ receipt, created_at, revoked_at }: Handoff): string {
  const note = `${receipt.message} ${formatDateTime(created_at)}`
  return revoked_at ? `${note} · artwork access revoked` : note
}

const REVOKE_QUESTION =
  'Revoke access to this artwork copy? The Project conversation and copies already made will remain.'
