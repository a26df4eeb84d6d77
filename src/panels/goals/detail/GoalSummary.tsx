/*
 * Shows a goal's status menu, outcome, statistics and chart and, for a goal with a plan log, where
 * its readings come from. A status choice goes through `runOptimisticAction` on the opened goal,
 * while editing is left to the `onEdit` callback. The chart appears even with tracking 'none' once
 * there is a plan log or at least one record.
 */
import { formatDateTime } from '../../../lib/time.ts'
import { SelectMenu, HelpTrigger, HintText, IconButton } from '../../../kit/ui/index.ts'
import { GoalStats } from '../progress/GoalStats.tsx'
import { ProgressChart } from '../progress/ProgressChart.tsx'
import type { GoalProgressSource, GoalStatus } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { formatWithUnit } from '../format.ts'

/**
 * The choices for a goal that isn't deleted. 'deleted' is left out so that it can't be picked
 * here; a deleted goal gets a menu with that single entry instead, so its value still has a label.
 */
const STATUSES: { value: GoalStatus; label: string }[] = [
  { value: 'active', label: 'Active' },
  { value: 'paused', label: 'Paused' },
  { value: 'completed', label: 'Completed' },
  { value: 'archived', label: 'Archived' },
]

/** The status, outcome and progress of the goal. */
export function GoalSummary({ openedGoal, onEdit }: { openedGoal: OpenGoal; onEdit: () => void }) {
  const { goal, action, unsavedForms } = openedGoal
  const isDeleted = goal.status === 'deleted'
  // A running action, unsaved input in a form of the goal, or deletion locks both the status menu
  // and the edit button.
  const disabled = action.busy || unsavedForms.hasUnsavedInput || isDeleted
  return (
    <section className="qv-goal-summary">
      <header>
        <span>
          <SelectMenu
            label="Status"
            hideLabel
            value={goal.status}
            disabled={disabled}
            options={isDeleted ? [{ value: 'deleted', label: 'Deleted' }] : STATUSES}
            onChange={(status) =>
              openedGoal.runOptimisticAction('status', {
                fields: { status },
                // Replaces only the status of the goal passed in, so its other fields are kept
                // even if they have changed since this render.
                changeGoal: (current) => ({ ...current, status }),
              })
            }
          />
          <HelpTrigger title="About goal progress">
            Measured progress uses your recorded values. Completed steps show work done; they do not
            prove the outcome. Pausing or completing a goal stops its own check-ins. Linked tools
            keep their own schedules.
          </HelpTrigger>
        </span>
        <IconButton icon="edit" label="Edit goal details" disabled={disabled} onClick={onEdit} />
      </header>
      {goal.outcome && <p className="qv-goal-outcome">{goal.outcome}</p>}
      <GoalStats goal={goal} />
      {(goal.tracking !== 'none' || goal.planLog || goal.progress.record_count > 0) && (
        <ProgressChart progress={goal.progress} />
      )}
      {goal.planLog && !isDeleted && (
        <PlanLogDetails openedGoal={openedGoal} planLog={goal.planLog} />
      )}
    </section>
  )
}

/**
 * Shows which plan and log the goal's readings (measured values) come from, with a button that
 * opens the plan.
 */
function PlanLogDetails({
  openedGoal,
  planLog,
}: {
  openedGoal: OpenGoal
  planLog: GoalProgressSource
}) {
  // `available` decides between two displays: with it come the latest entry and the button that
  // opens the plan, without it a hint to choose a source. `latest` can be missing on an available
  // log, and its line is then omitted. The mode is appended only if it's set and isn't
  // 'measurement'.
  const { plan_id, plan_title, log_title, available, latest } = planLog
  const { openPlan, action, unsavedForms } = openedGoal
  return (
    <div className="qv-goal-source">
      <div>
        <h3>Progress from a Plan log</h3>
        <p>
          {plan_title || 'Linked Plan'} → {log_title || 'Log'}
        </p>
        <HintText>
          {available
            ? 'Readings stay in this log. Updates entered here are saved there too.'
            : 'Choose an available source under Connections to continue tracking.'}
        </HintText>
        {available && latest && (
          <HintText>
            Latest entry: {formatWithUnit(latest.value || 'Note only', latest.unit)} ·{' '}
            {formatDateTime(latest.recorded_at) || 'Date not recorded'}
            {latest.mode !== 'measurement' && latest.mode && ` · ${latest.mode}`}
          </HintText>
        )}
      </div>
      {available && (
        <IconButton
          icon="external"
          label="Open source Plan"
          disabled={action.busy || unsavedForms.hasUnsavedInput}
          onClick={() => openPlan(plan_id)}
        />
      )}
    </div>
  )
}
