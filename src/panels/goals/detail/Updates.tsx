/*
 * Lists the updates of a goal, preceded by the entries of its source log if that source is
 * available. Both kinds of row are built from `open.goal`; the log rows also get `open` itself,
 * because their button calls `openPlan` and depends on whether the goal is busy or has typed
 * input.
 */
import { IconButton, List, Row } from '../../../kit/ui/index.ts'
import { inWords, type GoalHistoryEntry, type LogEntry } from '../records.ts'
import type { OpenGoal } from '../useOpenGoal.ts'
import { amount, formatGoalTime, withUnit } from '../words.ts'

/** What was recorded, here and in the plan that feeds the goal. */
export function Updates({ open }: { open: OpenGoal }) {
  const { history, source } = open.goal
  return (
    <>
      {source?.available && (
        <>
          <h3>Recent entries from your Plan log</h3>
          <List>
            {source.entries.map((entry) => (
              <LogRow key={entry.id} open={open} entry={entry} planId={source.plan_id} />
            ))}
          </List>
          {source.omitted > 0 && (
            <p className="qv-goal-muted">
              {source.omitted} earlier entries are in the original Plan log.
            </p>
          )}
          <h3>Goal updates</h3>
        </>
      )}
      {history.length === 0 && <p className="qv-goal-muted">No updates yet</p>}
      <List>
        {history.map((entry, place) => (
          // They have no ids, and only ever grow at the top.
          <UpdateRow key={history.length - place} entry={entry} />
        ))}
      </List>
    </>
  )
}

const UpdateRow = ({ entry }: { entry: GoalHistoryEntry }) => {
  // Only null hides the value at the end of the row, so a recorded 0 is still shown. An update
  // without a note falls back to its action in words.
  const { note, action, metric_value, metric_unit, at } = entry
  return (
    <Row
      title={note || inWords(action)}
      note={at && `Recorded ${formatGoalTime(at)}`}
      end={metric_value !== null && withUnit(amount(metric_value), metric_unit)}
    />
  )
}

function LogRow({ open, entry, planId }: { open: OpenGoal; entry: LogEntry; planId: number }) {
  const { value, title, unit, body, at, mode } = entry
  // `openPlan` can be missing, and the row then has no button.
  const { openPlan, action, isTyped } = open
  // A log entry without a time says so, whereas an update without one just has no note.
  const when = at ? formatGoalTime(at) : 'Date not recorded'
  return (
    <Row
      title={withUnit(value || title, unit)}
      note={[body, when, mode !== 'measurement' && mode].filter(Boolean).join(' · ')}
      actions={
        openPlan && (
          <IconButton
            icon="external"
            label="Open Plan containing this entry"
            disabled={action.busy || isTyped}
            onClick={() => openPlan(planId)}
          />
        )
      }
    />
  )
}
