import { EmojiText } from '../../../kit/icons/index.ts'
import { Badge, Button, useAnnounceStateChange } from '../../../kit/ui/index.ts'
import { truncateWithEllipsis } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { useFocusLastOpenedItem } from '../results/useFocusLastOpenedItem.ts'
import { getRunOutcome } from './outcome.ts'
import type { RunHistoryState } from './useRoutineRunHistory.ts'
import type { RoutineRun } from './runs.ts'

interface RunProps {
  run: RoutineRun
  historyState: RunHistoryState
}

/** A run in the list. A click opens its report. */
export const RunCard = ({ run, historyState }: RunProps) => (
  <li className="qv-auto-run-card" data-failed={getRunOutcome(run).hasFailed || undefined}>
    <RoutineRunSummary
      run={run}
      historyState={historyState}
      onOpen={() => historyState.openRun(run)}
    />
  </li>
)

/**
 * Status and result of a run in a few lines, for the list and for the top of its report. `onOpen`
 * is only set in the list.
 */
export function RoutineRunSummary({
  run,
  historyState,
  onOpen,
}: RunProps & { onOpen?: () => void }) {
  const {
    badge,
    summaryLine,
    isSummaryAboutRun,
    coverageNote,
    isInFlight,
    hasEnded,
    deliveryProblem,
  } = getRunOutcome(run)
  const time = formatDateTime(run.started_at) || run.started_at || `Run #${run.run_id}`
  const isInList = onOpen !== undefined
  const titleRef = useFocusLastOpenedItem(isInList && historyState.lastOpenedId === run.run_id)
  const isCancelling = historyState.action.isBusy(`cancel ${run.run_id}`)
  useAnnounceStateChange(!hasEnded, hasEnded && `Run ended: ${badge.label}. ${summaryLine}`)
  return (
    <div className="qv-routine-run-summary">
      <span>
        <Badge tone={badge.tone} icon={badge.icon} title={badge.title}>
          {badge.label}
        </Badge>
      </span>
      <div>
        {isInList ? (
          <button
            ref={titleRef}
            type="button"
            aria-label={`Open run from ${time}: ${badge.label}`}
            onClick={onOpen}
          >
            {time}
          </button>
        ) : (
          <time className="qv-record-name">{time}</time>
        )}
        <p data-quiet={isSummaryAboutRun || undefined}>
          <EmojiText text={summaryLine} />
        </p>
        {coverageNote && <p data-quiet="">{coverageNote}</p>}
        {deliveryProblem !== null && (
          <p className="qv-routine-warning">
            <strong>Delivery failed:</strong> {truncateWithEllipsis(deliveryProblem, 240)}
          </p>
        )}
      </div>
      {isInFlight && (
        <Button
          size="small"
          icon="stop"
          title="Stop this run. Worker checks for cancellation between iterations and tool calls."
          busy={isCancelling}
          onClick={() => historyState.cancel(run)}
        >
          {isCancelling ? 'Cancelling…' : 'Cancel'}
        </Button>
      )}
      <Button
        tone="quiet"
        size="small"
        className="qv-routine-row-action"
        aria-label={`${run.run_archived_at ? 'Restore' : 'Delete'} run of ${time}`}
        title={
          run.run_archived_at
            ? 'Restore this run to the history'
            : 'Delete — hides this run from the history. The DB row stays for cost accounting.'
        }
        busy={historyState.action.isBusy(`run ${run.run_id}`)}
        hidesRow={isInList && !historyState.query.include_archived}
        onClick={() => historyState.toggleRunArchived(run)}
      >
        {run.run_archived_at ? 'Restore' : 'Delete'}
      </Button>
    </div>
  )
}
