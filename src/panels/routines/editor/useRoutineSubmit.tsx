import type { Unsaved } from '../../../kit/data/index.ts'
import { useComparisonPlan } from './comparison/useComparisonPlan.tsx'
import type { EditedRoutine } from './createEditedRoutineStore.ts'
import { shouldReviewStepsBeforeSave } from './drift/drift.ts'
import { useStepReview } from './drift/useStepReview.tsx'
import { useRoutineSave } from './useRoutineSave.ts'
import { useRoutineValidation } from './useRoutineValidation.ts'

interface SubmitOptions {
  edited: EditedRoutine
  personaName: string
  /** `save` of the panel's `useUnsavedWorkTracker`, which keeps track of unsaved input. */
  trackSave: Unsaved['save']
  onSaved: (isCreated: boolean) => void
}

/**
 * Handles a click on the editor's main button. After the form was validated, there are three cases:
 * - For a new comparison of documents, the user first confirms how they will be read.
 * - If the task of a routine with several steps has changed, the user first reviews the steps.
 * - Any other routine is saved immediately.
 */
export function useRoutineSubmit({ edited, personaName, trackSave, onSaved }: SubmitOptions) {
  const validateForm = useRoutineValidation(edited, personaName)
  const { saveRoutine, saveEditsMadeDuringSave } = useRoutineSave({ edited, trackSave, onSaved })
  const stepReview = useStepReview({ edited, personaName, onReviewed: () => void saveRoutine() })
  const comparison = useComparisonPlan({
    edited,
    personaName,
    trackSave,
    onCreated: () => onSaved(true),
  })

  async function submitRoutine(): Promise<void> {
    const { id, form, savedForm, reviewedTask, saving, uploads, isDictating } = edited.getState()
    // The user has clicked again during a save.
    if (saving) return saveEditsMadeDuringSave(submitRoutine)
    // The button is disabled then, but the user may have clicked it before, during another save.
    if (uploads.length > 0 || isDictating) return
    if (!validateForm(form)) return
    if (form.routine_mode === 'compare') return void comparison.loadPlan()
    if (shouldReviewStepsBeforeSave(id, form, savedForm, reviewedTask))
      return stepReview.start(form)
    return saveRoutine()
  }

  function getStageForAssistant() {
    if (stepReview.isPending) return 'review_changes'
    return comparison.dialog ? 'preview' : 'configuration'
  }
  return {
    submit: submitRoutine,
    dialog: stepReview.dialog || comparison.dialog,
    isPreviewing: comparison.isLoading,
    progress: comparison.progress,
    stage: getStageForAssistant(),
  }
}
