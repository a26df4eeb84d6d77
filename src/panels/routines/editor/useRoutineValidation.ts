import { useFocusFirstError } from '../../../kit/data/index.ts'
import type { RoutineStore } from './createRoutineStore.ts'
import type { ComparedDocument, RoutineEditForm } from './form.ts'

/**
 * Returns a function that checks whether the form can be submitted. If not, it shows what the user
 * has to correct.
 */
export function useRoutineValidation(routineStore: RoutineStore, personaName: string) {
  const { rememberSubmittedForm, reportIncompleteField } = useFocusFirstError()
  return ({ name, routine_mode, taskDescription, compare_docs }: RoutineEditForm): boolean => {
    routineStore.clearError()
    rememberSubmittedForm()
    // An incomplete field contains, for example, half a date. The field itself shows the error.
    if (reportIncompleteField()) return false
    if (!name.trim()) {
      routineStore.showErrors('Routine name is required.', { name: 'Routine name is required.' })
      return false
    }
    // A comparison needs documents instead of a task.
    if (routine_mode === 'compare') {
      const documentsError = getComparedDocumentsError(compare_docs)
      if (documentsError) routineStore.showErrors(documentsError, { compare_docs: documentsError })
      return documentsError === null
    }
    if (!taskDescription.trim()) {
      routineStore.showErrors(`The “What should ${personaName} do?” field is required.`, {
        system_prompt: `Describe what you want ${personaName} to do.`,
      })
      return false
    }
    return true
  }
}

/** Returns why the selected documents can't be compared yet, or null if they can. */
function getComparedDocumentsError(documents: readonly ComparedDocument[]): string | null {
  if (documents.length < 2) return 'Compare Documents needs at least 2 documents.'
  const targetCount = documents.filter(({ role }) => role === 'target_submittal').length
  if (targetCount === 0) return 'Pick exactly one document as the target (submittal being checked).'
  return targetCount > 1 ? `Only one document can be the target — you have ${targetCount}.` : null
}
