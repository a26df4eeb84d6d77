import { formatLocalIsoDateTime, convertLocalTimeToUtc } from '../../../lib/time.ts'
import { useGoalForm } from '../useGoalForm.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'

const FORM_NAME = 'update'

/**
 * Form that saves a note, a reading (a measured value), or both. If the goal gets its readings from
 * the log of a plan, new ones are added to that log, with their own unit and time.
 */
export function useGoalProgressForm(openedGoal: OpenGoal) {
  const { planLog, tracking, metric_unit } = openedGoal.goal
  const readingType = planLog || tracking === 'text' ? 'text' : 'number'
  const initialValues = {
    note: '',
    value: '',
    unit: planLog?.latest?.unit || metric_unit,
    // `changeReading` sets this to the current time when the user enters a reading.
    recorded_at: '',
  }
  const form = useGoalForm(openedGoal, {
    formName: FORM_NAME,
    initialValues,
    save: saveNoteOrReading,
    createsRecord: true,
  })
  const { note, value, recorded_at } = form.values

  function changeReading(newValue: string) {
    // Clearing the reading hides the fields for its unit and time, so reset them, too.
    if (newValue === '') form.change({ ...initialValues, note })
    else if (value === '')
      form.change({ value: newValue, recorded_at: formatLocalIsoDateTime(new Date()) })
    else form.change({ value: newValue })
  }

  function saveNoteOrReading(values: typeof initialValues) {
    if (values.value === '') return openedGoal.sendAction('note', { note: values.note }, FORM_NAME)
    const reading = {
      value: readingType === 'number' ? Number(values.value) : values.value,
      note: values.note || 'Progress reported by you.',
      ...(planLog && {
        recorded_at: convertLocalTimeToUtc(values.recorded_at),
        unit: values.unit,
      }),
    }
    return openedGoal.sendAction('progress', reading, FORM_NAME)
  }

  const canSaveReading =
    !planLog || (planLog.can_add && convertLocalTimeToUtc(recorded_at) !== null)
  return {
    form,
    readingType,
    /** Without a unit, numbers aren't tracked, and the form only has a field for notes. */
    hasReadingField: readingType === 'text' || metric_unit !== '',
    hasEnteredReading: value !== '',
    readingField: { ...form.field('value'), onChange: changeReading },
    canSaveInput: value === '' ? note.trim() !== '' : canSaveReading,
  }
}
