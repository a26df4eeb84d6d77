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
import { getDestinationLabel, revokeCopyAccess, type DesignCopy } from './designCopies.ts'

interface PreviousCopiesProps {
  copies: Loaded<DesignCopy[]>
  busy: boolean
  /** Runs an action, and disables all other actions until it has finished. */
  runExclusive: (name: string, action: () => Promise<unknown>) => void
}

/**
 * Lists the copies of a design in other tools. Copies in projects can be reviewed, and the project's
 * access to them can be revoked.
 */
export function PreviousCopies({ copies, busy, runExclusive }: PreviousCopiesProps) {
  const { prefillChat, scope } = useStudio()
  const runWithAlert = useRunWithAlertAfterLeaving()
  const [reviewedCopy, setReviewedCopy] = useState<DesignCopy | null>(null)

  const confirmAndRevokeAccess = (copy: DesignCopy) => {
    if (confirmAction(REVOKE_QUESTION)) runExclusive('revoke', () => revokeAccess(copy))
  }

  async function revokeAccess({ id }: DesignCopy) {
    // If this fails after the user has left, an alert shows the error.
    await runWithAlert('Artwork access', () => revokeCopyAccess(scope, id))
    // The user may have opened or closed a review during the request.
    setReviewedCopy((current) => (current?.id === id ? null : current))
    await copies.reload()
    emitAppEvent('quorvin:resource-changed', {
      targets: ['projects'],
      event: { type: 'resource_changed' },
    })
  }

  const renderActions = (copy: DesignCopy) => (
    <>
      {copy.destination === 'newsletter' && (
        <Button
          size="small"
          tone="quiet"
          disabled={busy}
          onClick={() =>
            prefillChat(
              `Read local newsletter draft #${copy.receipt.resource_id} and help me review it. Do not approve, push, schedule or send yet.`,
            )
          }
        >
          Review with Quorvin
        </Button>
      )}
      {copy.destination === 'project' && !copy.revoked_at && (
        <>
          <Button size="small" tone="quiet" onClick={() => setReviewedCopy(copy)}>
            Feedback &amp; approval
          </Button>
          <Button
            size="small"
            tone="quiet"
            disabled={busy}
            onClick={() => confirmAndRevokeAccess(copy)}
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
          copies.data && formatCountWithNoun(copies.data.length, 'handoff'),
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
            busy={copies.refreshing}
            onClick={() => void copies.reload()}
          >
            Refresh history
          </Button>
        </Toolbar>
        {copies.error && <Notice tone="error">{copies.error}</Notice>}
        {copies.data?.length === 0 && <HintText>No destination copies yet.</HintText>}
        <List>
          {copies.data?.map((copy) => (
            <Row
              key={copy.id}
              title={`${getDestinationLabel(copy.destination)} · revision ${copy.revision}`}
              note={getCopyNote(copy)}
              actions={renderActions(copy)}
            />
          ))}
        </List>
      </CreativeTaskStep>
      {reviewedCopy && (
        <div key={reviewedCopy.id} ref={expandAncestorsAndScroll} className="qv-shared-review">
          <Button onClick={() => setReviewedCopy(null)}>Close shared review</Button>
          <DesignReview
            handoffId={reviewedCopy.id}
            revision={reviewedCopy.revision}
            onAsk={prefillChat}
          />
        </div>
      )}
    </>
  )
}

function getCopyNote({ receipt, created_at, revoked_at }: DesignCopy): string {
  const note = `${receipt.message} ${formatDateTime(created_at)}`
  return revoked_at ? `${note} · artwork access revoked` : note
}

const REVOKE_QUESTION =
  'Revoke access to this artwork copy? The Project conversation and copies already made will remain.'
