import { useFocusFirstError } from '../../../kit/data/index.ts'
import type { EditedRoutine } from './createEditedRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'

/**
 * Returns a function that checks whether the form can be submitted. If not, it shows what the user
 * has to correct.
 */
export function useRoutineValidation(edited: EditedRoutine, personaName: string) {
  // Only used to report incomplete input, such as half a date. The form lists all other errors.
  const firstError = useFocusFirstError()
  return ({ name, routine_mode, taskDescription }: RoutineEditForm): boolean => {
    edited.clearError()
    firstError.rememberSubmittedForm()
    if (firstError.reportIncompleteField()) return false
    if (!name.trim()) {
      edited.showErrors('Routine name is required.', { name: 'Routine name is required.' })
      return false
    }
    // A comparison doesn't need a task, and `loadPlan` checks its documents.
    if (routine_mode !== 'compare' && !taskDescription.trim()) {
      edited.showErrors(`The “What should ${personaName} do?” field is required.`, {
        system_prompt: `Describe what you want ${personaName} to do.`,
      })
      return false
    }
    return true
  }
}
