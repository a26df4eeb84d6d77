/*
 * Turns a goal's history and, when its plan log is available, that log's entries into lists of
 * rows. The rows only display data, except that a log entry has a button for opening the plan,
 * which is disabled while an action runs or a form has unsaved input. The "Goal updates" heading
 * appears only together with the log's list, where it separates the two.
 */
import { formatCount } from '../../../lib/text.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { HintText, IconButton, List, Row } from '../../../kit/ui/index.ts'
import type { GoalHistoryEntry, PlanLogEntry } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { formatKeyAsWords, formatWithUnit } from '../format.ts'

/**
 * Lists the recorded updates of the goal. If the goal gets its readings from the log of a plan,
 * also lists the latest entries of that log.
 */
export function GoalUpdates({ openedGoal }: { openedGoal: OpenGoal }) {
  const { history, planLog } = openedGoal.goal
  return (
    <>
      {planLog?.available && (
        <>
          <h3>Recent entries from your Plan log</h3>
          <List>
            {planLog.entries.map((entry) => (
              <PlanLogRow
                key={entry.id}
                openedGoal={openedGoal}
                entry={entry}
                planId={planLog.plan_id}
              />
            ))}
          </List>
          {planLog.omitted_entry_details > 0 && (
            <HintText>
              {planLog.omitted_entry_details} earlier entries are in the original Plan log.
            </HintText>
          )}
          <h3>Goal updates</h3>
        </>
      )}
      {history.length === 0 && <HintText>No updates yet</HintText>}
      <List>
        {history.map((entry, index) => (
          // Updates have no IDs. New ones are only added at the top, so the position from the end
          // is a stable key.
          <UpdateRow key={history.length - index} entry={entry} />
        ))}
      </List>
    </>
  )
}

/**
 * The note is the title, and an update without one shows its action key in words. `metric_value`
 * is compared with null, not tested for truth, so a reading of 0 still appears with its unit.
 */
const UpdateRow = ({ entry }: { entry: GoalHistoryEntry }) => {
  const { note, action, metric_value, metric_unit } = entry
  // `created_at` is used only if `recorded_at` is null or undefined. If no text results, the row
  // has no "Recorded" note.
  const when = formatDateTime(entry.recorded_at ?? entry.created_at)
  return (
    <Row
      title={note || formatKeyAsWords(action)}
      note={when && `Recorded ${when}`}
      endContent={metric_value !== null && formatWithUnit(formatCount(metric_value), metric_unit)}
    />
  )
}

function PlanLogRow({
  openedGoal,
  entry,
  planId,
}: {
  openedGoal: OpenGoal
  entry: PlanLogEntry
  planId: number
}) {
  // Empty parts are filtered out before joining, so no stray separator remains: with an empty
  // `body`, no date and mode 'measurement', the note is just "Date not recorded".
  const { value, title, unit, body, recorded_at, mode } = entry
  const { openPlan, action, unsavedForms } = openedGoal
  const when = formatDateTime(recorded_at) || 'Date not recorded'
  return (
    <Row
      title={formatWithUnit(value || title, unit)}
      note={[body, when, mode !== 'measurement' && mode].filter(Boolean).join(' · ')}
      actions={
        <IconButton
          icon="external"
          label="Open Plan containing this entry"
          disabled={action.busy || unsavedForms.hasUnsavedInput}
          onClick={() => openPlan(planId)}
        />
      }
    />
  )
}
