import { useState } from 'react'
import { formatLocalIsoDateTime, convertLocalTimeToUtc } from '../../../lib/time.ts'
import { useGoalForm } from '../useGoalForm.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'

const FORM_NAME = 'update'

const getLocalTime = () => formatLocalIsoDateTime(new Date())

/**
 * Form that saves a note, a reading (a measured value), or both. If the goal gets its readings from
 * the log of a plan, new ones are added to that log, with their own unit and time.
 */
export function useGoalProgressForm(openedGoal: OpenGoal) {
  const { planLog, tracking, metric_unit } = openedGoal.goal
  const readingType = planLog || tracking === 'text' ? 'text' : 'number'
  // Time in the form while it has no reading. When the user enters one, `changeReading` sets the
  // current time.
  const [initialTime, setInitialTime] = useState(getLocalTime)
  const initialValues = {
    note: '',
    value: '',
    unit: planLog?.latest?.unit || metric_unit,
    recorded_at: initialTime,
  }

  const form = useGoalForm(openedGoal, FORM_NAME, initialValues, saveNoteOrReading, {
    createsRecord: true,
  })
  const { note, value, recorded_at } = form.values

  async function saveNoteOrReading(values: typeof initialValues) {
    if (values.value === '')
      await openedGoal.sendAction('note', { note: values.note }, { submittedForm: FORM_NAME })
    else await openedGoal.sendAction('progress', getReading(values), { submittedForm: FORM_NAME })
    setInitialTime(getLocalTime())
  }

  const getReading = (values: typeof initialValues) => ({
    value: readingType === 'number' ? Number(values.value) : values.value,
    note: values.note || 'Progress reported by you.',
    ...(planLog && {
      recorded_at: convertLocalTimeToUtc(values.recorded_at),
      unit: values.unit,
    }),
  })

  function changeReading(newValue: string) {
    // Clearing the reading hides the fields for its unit and time, so reset them, too.
    if (newValue === '') form.change({ ...initialValues, note })
    else if (value === '') form.change({ value: newValue, recorded_at: getLocalTime() })
    else form.change({ value: newValue })
  }

  const canSaveReading =
    !planLog || (planLog.can_add && convertLocalTimeToUtc(recorded_at) !== null)
  return {
    form,
    readingType,
    /** Without a unit, numbers aren't tracked, and the form only has a field for notes. */
    hasReadingField: readingType === 'text' || metric_unit !== '',
    readingField: { ...form.field('value'), onChange: changeReading },
    canSaveInput: value === '' ? note.trim() !== '' : canSaveReading,
  }
}
