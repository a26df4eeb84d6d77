/*
 * Renders the run state that the table and the card share: the badge colors by routine status, and
 * the badge with a cancel button for the run in flight.
 */
import { EmojiText } from '../../../kit/icons/index.ts'
import { Badge, Button, useAnnounceStateChange, type Tone } from '../../../kit/ui/index.ts'
import type { Routine } from '../routines.ts'
import type { RoutineListActions } from './MyRoutines.tsx'

/**
 * A status that isn't listed here gives undefined, so its badge gets no explicit tone.
 */
export const ROUTINE_STATUS_COLORS: Record<string, Tone | undefined> = {
  active: 'success',
  draft: 'warning',
  paused: 'neutral',
  archived: 'error',
}

interface RunInProgressProps {
  routine: Routine
  listActions: RoutineListActions
}

/** Shows the queued or current run of a routine, with a button to cancel it. */
export function RoutineRunInProgress({
  routine: { name, inFlight: run },
  listActions,
}: RunInProgressProps) {
  // Must stay above the early return, so that the hook is called in each render, also when no run
  // is left. The message exists only then.
  useAnnounceStateChange(run !== null, !run && `“${name}” is no longer running.`)
  if (!run) return null
  const kind = run.isDry ? 'Dry test' : 'Real run'
  // The name contains the id of the run, not of the routine, as in the `cancel` action.
  const isCancelling = listActions.isBusy(`cancel ${run.id}`)
  return (
    <span className="qv-routine-run-under-way">
      <Badge
        pill
        tone={run.isDry ? 'warning' : 'success'}
        title={`${kind} #${run.id} is currently ${run.isQueued ? 'queued in the background' : 'in progress'}`}
      >
        <EmojiText text={run.isQueued ? `⏳ ${kind} queued` : `▶ ${kind} running`} />
      </Badge>
      <Button
        tone="quiet"
        size="small"
        icon="stop"
        aria-label={`Cancel the ${name} run`}
        title="Stop this run. Worker checks for cancellation between iterations and tool calls."
        busy={isCancelling}
        onClick={() => listActions.cancel(run, name)}
      >
        {isCancelling ? 'Cancelling…' : 'Cancel'}
      </Button>
    </span>
  )
}
