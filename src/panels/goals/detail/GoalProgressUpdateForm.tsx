/*
 * Renders the fields for a progress note or a reading, while `useGoalProgressForm` holds the
 * values and decides which fields apply and whether the input can be saved. The presence of
 * `planLog` switches the heading, the labels and the extra fields for unit and time. The component
 * itself adds the dictation state and the switch from the plan log back to tracking in the goal.
 */
import { useState } from 'react'
import {
  Button,
  confirmAction,
  FieldGrid,
  HintText,
  NumberField,
  ActionError,
  TextField,
} from '../../../kit/ui/index.ts'
import { GoalLongField, Heading } from '../parts.tsx'
import type { GoalProgressSource } from '../records.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { useGoalProgressForm } from './useGoalProgressForm.ts'

/**
 * Makes clear that the switch affects new readings, since the entries already in the log aren't
 * moved.
 */
const TRACK_HERE_QUESTION =
  'Track new readings directly in Goals? Your Plan and all existing log entries will stay where they are.'

/** Form for adding a progress note or a reading, which is a measured value, to a goal. */
export function GoalProgressUpdateForm({ openedGoal }: { openedGoal: OpenGoal }) {
  // Unsaved input disables the switch to tracking here, because that switch changes which fields
  // the form offers.
  const { goal, action, unsavedForms } = openedGoal
  // When `planLog` is set, it supplies the readings and the form writes to that log. Otherwise the
  // goal's own unit labels the number field.
  const { planLog, metric_unit } = goal
  // Set by the note field. Saving waits until dictation ends, so that the note isn't sent half
  // finished.
  const [isDictating, setDictating] = useState(false)
  // `readingField` is spread into either the number or the text field, depending on `readingType`.
  // The unit and the time need both a plan log and an entered reading, so they stay hidden for a
  // plain note.
  const { form, readingType, hasReadingField, hasEnteredReading, readingField, canSaveInput } =
    useGoalProgressForm(openedGoal)
  // Takes the log as an argument, as the button that calls this is rendered only when there is
  // one.
  const stopReadingsFromPlan = ({ plan_id }: GoalProgressSource) => {
    // If the user declines, no request is sent and the log goes on supplying the readings.
    if (!confirmAction(TRACK_HERE_QUESTION)) return
    // The Plan stays linked, but as "support" it no longer supplies the goal's readings.
    const link = { kind: 'plan', resource_id: String(plan_id), relationship: 'support' }
    // The same action as in `PlanLogPicker`, which sends a `log_id` and no relationship. Here it
    // is the other way round, so the plan is named without a log.
    openedGoal.runAction('link', link)
  }
  return (
    <form className="qv-goal-form" onSubmit={form.submit}>
      <Heading
        helpTitle="Choose simple tracking or a Plan"
        help="Use Goals alone for quick readings and notes. Use a Plan when you want activities, schedules and a detailed log together. A Plan can also stand alone. Under Connections, choose a Plan log only when you want it to supply this Goal’s readings."
      >
        {planLog ? 'Track in your Plan log' : 'Track here in Goals'}
      </Heading>
      {planLog ? (
        <div>
          <Button
            size="small"
            disabled={action.busy || unsavedForms.hasUnsavedInput}
            onClick={() => stopReadingsFromPlan(planLog)}
          >
            Track here instead
          </Button>
        </div>
      ) : (
        <HintText>
          A quick reading or note is enough. Add a Plan under Connections when you want to organize
          more work around this goal.
        </HintText>
      )}
      {hasReadingField &&
        (readingType === 'number' ? (
          <NumberField
            isTextValue
            label={`Current value (${metric_unit})`}
            step="any"
            {...readingField}
          />
        ) : (
          <TextField
            label={planLog ? 'Reading to add to your Plan log' : 'Current entry or reading'}
            maxLength={500}
            {...readingField}
          />
        ))}
      {planLog && hasEnteredReading && (
        <FieldGrid columns={2}>
          <TextField label="Reading unit (optional)" maxLength={60} {...form.field('unit')} />
          <TextField
            label="Reading recorded"
            type="datetime-local"
            {...form.field('recorded_at')}
          />
        </FieldGrid>
      )}
      <GoalLongField
        label="Progress note"
        maxLength={1000}
        onDictatingChange={setDictating}
        {...form.field('note')}
      />
      <ActionError>{form.error}</ActionError>
      <div>
        <Button
          type="submit"
          tone="primary"
          busy={form.saving}
          disabled={isDictating || action.busy || !canSaveInput}
        >
          Save update
        </Button>
      </div>
    </form>
  )
}
