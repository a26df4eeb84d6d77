import { Archive, ArchiveRestore } from 'lucide-react'
import { useClock, type Action } from '../../kit/data/index.ts'
import { Button, ProgressBar, RecordActions, Row } from '../../kit/ui/index.ts'
import { formatElapsed, formatDateTime } from '../../lib/time.ts'
import {
  formatReviewOutcome,
  getReviewActionKey,
  isRemovalKey,
  reviewStatusLabel,
  type EmailReviewRun,
  type RunAction,
} from './runs.ts'

interface RunProps {
  run: EmailReviewRun
  /** When the data of the email review was loaded, as a timestamp in milliseconds. */
  loadedAt: number
}

interface ProgressProps extends RunProps {
  disabled: boolean
  onCancel: () => void
}

/** Progress of a running email review. Stays visible while the rest of the panel scrolls. */
export const ReviewProgress = ({ run, loadedAt, disabled, onCancel }: ProgressProps) => (
  <div className="qv-email-progress">
    <div>
      <p>
        <span aria-live="polite">
          <b>{run.account_label}</b> · {run.stage || reviewStatusLabel(run.status)}
        </span>
        {run.percentage !== null && ` · ${run.percentage}% of message review`}
        {' · '}
        <ReviewElapsedTime run={run} loadedAt={loadedAt} />
      </p>
      <Button tone="quiet" size="small" disabled={disabled} onClick={onCancel}>
        Cancel
      </Button>
    </div>
    <ProgressBar label={`Checking mail: ${run.stage}`} value={run.percentage} />
  </div>
)

/**
 * Shows how long an email review has been running. It is a separate component, so that only this
 * text re-renders every second.
 */
function ReviewElapsedTime({ run, loadedAt }: RunProps) {
  const elapsed = useClock(run.can_cancel ? 1000 : null, (now) =>
    formatElapsed(run.elapsed_seconds + Math.max(0, Math.floor((now - loadedAt) / 1000))),
  )
  return <span className="qv-email-elapsed">{elapsed} elapsed</span>
}

export interface ActionsProps {
  busy: boolean
  onAction: (run: EmailReviewRun, action: RunAction) => void
}

interface RunRowProps extends RunProps, Pick<ActionsProps, 'onAction'> {
  runner: Action
  onOpen: () => void
}

/** A saved or running email review in the list. */
export function EmailReviewRow({ run, loadedAt, runner, onAction, onOpen }: RunRowProps) {
  // The user can remove several reviews without waiting, but not while another action is running.
  const canRemove = runner.running.every(isRemovalKey)
  const getRemovalButtonProps = (removal: RunAction) => ({
    busy: runner.isBusy(getReviewActionKey(removal, run.uuid)),
    hidesRow: true,
    disabled: !canRemove,
    onSelect: () => onAction(run, removal),
  })
  return (
    <Row
      startContent="mail"
      data-qv-record={`email review ${run.uuid}`}
      title={run.account_label}
      note={<ReviewFacts run={run} loadedAt={loadedAt} />}
      below={run.can_cancel && <ProgressBar label={run.stage} value={run.percentage} />}
      onOpen={onOpen}
      actions={
        <RecordActions
          name={run.account_label}
          actions={[
            run.can_restore && {
              icon: <ArchiveRestore aria-hidden="true" />,
              label: 'Restore',
              title: 'Return this report to Recent reviews',
              ...getRemovalButtonProps('restore'),
            },
            run.can_archive &&
              !run.can_restore && {
                icon: <Archive aria-hidden="true" />,
                label: 'Archive',
                title: 'Archive this report only; leave emails unchanged',
                ...getRemovalButtonProps('archive'),
              },
            run.can_delete && {
              icon: 'delete',
              label: 'Delete',
              title: 'Delete this saved report only',
              tone: 'danger',
              ...getRemovalButtonProps('delete'),
            },
            run.can_cancel && {
              icon: 'close',
              label: `Stop review for ${run.account_label}`,
              title: 'Stop this review',
              disabled: runner.busy,
              onSelect: () => onAction(run, 'cancel'),
            },
          ]}
        />
      }
    />
  )
}

/** The account, time and status of an email review, and its progress or result. */
const ReviewFacts = ({ run, loadedAt }: RunProps) => (
  <>
    {run.account_email} · {run.scope_label}
    <br />
    {formatDateTime(run.created_at)} ·{' '}
    <b className="qv-email-run-state" data-status={run.status}>
      {reviewStatusLabel(run.status) + (run.archived_at ? ' · Archived' : '')}
    </b>{' '}
    ·{' '}
    {run.can_cancel ? (
      <>
        {run.stage} · <ReviewElapsedTime run={run} loadedAt={loadedAt} />
        {run.done !== null &&
          run.total !== null &&
          ` · ${run.done} of ${run.total} message contents reviewed`}
        {run.percentage !== null && ` · ${run.percentage}% of this step`}
      </>
    ) : (
      formatReviewOutcome(run)
    )}
  </>
)

interface RunActionsProps extends ActionsProps, Pick<RunProps, 'run'> {
  retrying: boolean
}

/** Buttons for the open email review. They have the same actions as its row in the list. */
export const ReviewButtons = ({ run, busy, onAction, retrying }: RunActionsProps) => (
  <>
    {run.can_retry && (
      <Button
        size="small"
        icon="refresh"
        busy={retrying}
        disabled={busy}
        onClick={() => onAction(run, 'retry')}
      >
        {retrying ? 'Working…' : 'Retry review'}
      </Button>
    )}
    {run.can_restore ? (
      <Button
        tone="quiet"
        size="small"
        icon={<ArchiveRestore aria-hidden="true" />}
        disabled={busy}
        onClick={() => onAction(run, 'restore')}
      >
        Restore
      </Button>
    ) : (
      run.can_archive && (
        <Button
          tone="quiet"
          size="small"
          icon={<Archive aria-hidden="true" />}
          aria-label="Archive"
          disabled={busy}
          onClick={() => onAction(run, 'archive')}
        >
          <span className="qv-new-label">Archive</span>
        </Button>
      )
    )}
    {run.can_delete && (
      <Button
        tone="quiet"
        size="small"
        icon="delete"
        aria-label="Delete"
        disabled={busy}
        onClick={() => onAction(run, 'delete')}
      >
        <span className="qv-new-label">Delete</span>
      </Button>
    )}
  </>
)

/** Emails that a running review has found so far. */
export const ReviewPreview = ({ run: { preview } }: Pick<RunProps, 'run'>) =>
  preview.length > 0 && (
    <div className="qv-email-preview" aria-live="polite">
      <b>Results arriving</b>
      {preview.map(({ from, subject, summary }, index) => (
        <p key={index}>
          <b>{from}</b> {subject} {summary && <span>{summary}</span>}
        </p>
      ))}
    </div>
  )
