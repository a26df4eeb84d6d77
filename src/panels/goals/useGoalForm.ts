import { useForm, type Checks } from '../../kit/data/index.ts'
import type { OpenGoal } from './useOpenedGoal.ts'
import { useRegisterUnsavedForm } from './useUnsavedGoalForms.ts'

/** Form for a part of an opened goal. `formName` identifies it among the forms of the goal. */
export function useGoalForm<Values extends object>(
  openedGoal: OpenGoal,
  formName: string,
  initialValues: Values,
  save: (values: Values) => unknown,
  options: { createsRecord?: boolean; checks?: Checks<Values>; onSaved?: () => void } = {},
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
  useRegisterUnsavedForm(openedGoal.unsavedForms, formName, form)
  return form
}
