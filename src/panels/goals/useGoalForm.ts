import { useForm, type Checks } from '../../kit/data/index.ts'
import { useRegisterUnsavedForm } from './unsavedFormRegistry.ts'
import type { OpenGoal } from './useOpenedGoal.ts'

interface GoalFormOptions<Values> {
  /** Identifies the form among those of the goal. */
  formName: string
  initialValues: Values
  save: (values: Values) => unknown
  createsRecord?: boolean
  checks?: Checks<Values>
  onSaved?: () => void
}

/** Form for a part of an opened goal. */
export function useGoalForm<Values extends object>(
  { unsavedForms }: OpenGoal,
  { formName, initialValues, save, ...options }: GoalFormOptions<Values>,
) {
  const form = useForm(
    initialValues,
    async (values) => {
      await save(values)
      // A form that creates a record is reset afterwards, for the next one.
      return options.createsRecord ? initialValues : values
    },
    options,
  )
  useRegisterUnsavedForm(unsavedForms, formName, form)
  return form
}
