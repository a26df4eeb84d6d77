import { useClock } from '../../../kit/data/index.ts'
import { Button, IconButton, ProgressBar } from '../../../kit/ui/index.ts'
import { formatElapsed } from '../../../lib/time.ts'
import { isActiveWork, type BackgroundWorkItem } from './work.ts'

interface BackgroundWorkRowProps {
  item: BackgroundWorkItem
  /** When the list of tasks was received from the service, in milliseconds. */
  receivedAt: number
  disabled: boolean
  /** Whether the task is being stopped or dismissed. */
  isBusy: boolean
  onAct: (action: 'cancel' | 'dismiss') => void
  onView: (threadId: number) => void
  onEmailReview: (runUuid: string) => void
}

export function BackgroundWorkRow({
  item,
  receivedAt,
  disabled,
  isBusy,
  onAct,
  ...handlers
}: BackgroundWorkRowProps) {
  const { name, stage, health, can_cancel: canCancel, can_dismiss: canDismiss } = item
  return (
    <article className="qv-background-row">
      <header>
        <h4 title={name}>{name}</h4>
        {(canCancel || canDismiss) && (
          <IconButton
            icon="close"
            label={`${canCancel ? 'Stop' : 'Dismiss'} ${name}`}
            title={canCancel ? 'Stop this task' : 'Dismiss finished task'}
            busy={isBusy}
            hidesRow={!canCancel}
            disabled={disabled}
            onClick={() => onAct(canCancel ? 'cancel' : 'dismiss')}
          />
        )}
      </header>
      {stage && <output>{stage}</output>}
      {isActiveWork(item) && <CurrentStepProgress item={item} />}
      <small>
        <ElapsedAndRemainingTime item={item} receivedAt={receivedAt} />
      </small>
      {health === 'no_recent_heartbeat' && (
        <output>No recent worker update. Progress may be delayed.</output>
      )}
      <BackgroundResultButton item={item} {...handlers} />
    </article>
  )
}

function CurrentStepProgress({ item }: { item: BackgroundWorkItem }) {
  const { name, stage, percentage, done, total, unit } = item
  const isKnown = percentage !== null
  return (
    <>
      <ProgressBar
        label={`${name}: current step`}
        value={percentage}
        text={isKnown ? `${done} of ${total} ${unit}; ${percentage}% of this step` : stage}
      />
      {isKnown && (
        <small>
          {done} of {total} {unit} · {percentage}% of this step
        </small>
      )}
    </>
  )
}

/**
 * How long a task has been running. For an active task, the time is updated every second, and not
 * only with each response of the service.
 */
function ElapsedAndRemainingTime({
  item,
  receivedAt,
}: Pick<BackgroundWorkRowProps, 'item' | 'receivedAt'>) {
  const isActive = isActiveWork(item)
  const { elapsed_seconds: elapsed, eta } = item
  const time = useClock(isActive ? 1000 : null, (now) =>
    formatElapsed(elapsed + Math.max(0, (now - receivedAt) / 1000)),
  )
  if (!isActive) return `${formatElapsed(elapsed)} total`
  const left = eta ? `~${formatElapsed(eta.seconds)} left in this step` : 'Finish time: estimating…'
  return `${time} elapsed · ${left}`
}

type ResultProps = Pick<BackgroundWorkRowProps, 'item' | 'onView' | 'onEmailReview'>

/** Button that opens the result of a background task. */
function BackgroundResultButton({ item, onView, onEmailReview }: ResultProps) {
  const { kind, id, state, thread_id: threadId } = item
  if (kind === 'email_review') {
    // The ID consists of the task's kind and the run's UUID.
    const [, runUuid] = id.split(':')
    return (
      runUuid && (
        <Button tone="quiet" size="small" icon="view" onClick={() => onEmailReview(runUuid)}>
          View email review
        </Button>
      )
    )
  }
  if (!threadId) return null
  return (
    <Button tone="quiet" size="small" icon="view" onClick={() => onView(threadId)}>
      {state === 'completed' ? 'View findings' : 'View conversation'}
    </Button>
  )
}
