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
import { formatLocalIsoDateTime, convertLocalTimeToUtc } from '../../../lib/time.ts'
import { GoalLongField, Heading } from '../parts.tsx'
import { useGoalForm } from '../useGoalForm.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'

const TRACK_HERE_QUESTION =
  'Track new readings directly in Goals? Your Plan and all existing log entries will stay where they are.'

/** Form for adding a progress note or a reading, which is a measured value, to a goal. */
export function GoalProgressUpdateForm({ openedGoal }: { openedGoal: OpenGoal }) {
  const { goal, action, unsavedForms } = openedGoal
  const { planLog, tracking, metric_unit } = goal
  const [now, setNow] = useState(() => formatLocalIsoDateTime(new Date()))
  const [isDictating, setDictating] = useState(false)
  const isNumber = !planLog && tracking !== 'text'
  const hasReadingField = planLog !== null || tracking === 'text' || metric_unit !== ''
  const initialValues = {
    note: '',
    value: '',
    unit: planLog?.latest?.unit || metric_unit,
    recorded_at: now,
  }
  const saveGoalProgressOrNote = async ({
    note,
    value,
    unit,
    recorded_at,
  }: typeof initialValues) => {
    if (value === '') {
      await openedGoal.sendAction('note', { note }, { submittedForm: 'update' })
    } else {
      const reading = {
        value: isNumber ? Number(value) : value,
        note: note || 'Progress reported by you.',
        ...(planLog && { recorded_at: convertLocalTimeToUtc(recorded_at), unit }),
      }
      await openedGoal.sendAction('progress', reading, { submittedForm: 'update' })
    }
    setNow(formatLocalIsoDateTime(new Date()))
  }
  const form = useGoalForm(openedGoal, 'update', initialValues, saveGoalProgressOrNote, {
    createsRecord: true,
  })
  const { note, value, recorded_at } = form.values
  const canSaveReading =
    !planLog || (planLog.can_add && convertLocalTimeToUtc(recorded_at) !== null)
  const canSaveInput = value === '' ? note.trim() !== '' : canSaveReading
  const canSave = !isDictating && !action.busy && canSaveInput
  const readingField = {
    ...form.field('value'),
    // Clearing the measured value hides the fields for its unit and time, so reset them, too.
    onChange(newValue: string) {
      if (newValue === '') form.change({ ...initialValues, note })
      else if (value === '')
        form.change({ value: newValue, recorded_at: formatLocalIsoDateTime(new Date()) })
      else form.change({ value: newValue })
    },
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
            onClick={() => {
              if (confirmAction(TRACK_HERE_QUESTION))
                openedGoal.runAction('link', {
                  kind: 'plan',
                  resource_id: String(planLog.plan_id),
                  relationship: 'support',
                })
            }}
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
        (isNumber ? (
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
      {planLog && value !== '' && (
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
        <Button type="submit" tone="primary" busy={form.saving} disabled={!canSave}>
          Save update
        </Button>
      </div>
    </form>
  )
}
