import { useState } from 'react'
import { useFocusFirstError, type Unsaved, useStore } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { useComparisonPlan } from './comparison/useComparisonPlan.tsx'
import type { EditedRoutine } from './createEditedRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'
import { shouldReviewStepsBeforeSave } from './drift/drift.ts'
import { PlanDriftDialog } from './drift/PlanDriftDialog.tsx'
import { MAX_STEPS_WITHOUT_CONFIRMATION } from './save.ts'

interface SubmitOptions {
  edited: EditedRoutine
  personaName: string
  /** `save` of the panel's `useUnsavedWorkTracker`, which keeps track of unsaved input. */
  trackSave: Unsaved['save']
  onSaved: (isCreated: boolean) => void
}

interface PendingSave {
  sentForm: RoutineEditForm
  /** Resolves with whether the save was successful. */
  result: Promise<boolean>
}

/**
 * Handles a click on the editor's main button: validates the form, asks for a review if needed, and
 * saves.
 */
export function useRoutineSubmit({ edited, personaName, trackSave, onSaved }: SubmitOptions) {
  /**
   * The routine as it was when the user clicked the save button. Set while the user reviews the
   * suggested changes to its steps.
   */
  const [pendingReview, setPendingReview] = useState<{
    routine: EditedRoutine
    form: RoutineEditForm
  } | null>(null)
  const id = useStore(edited, (state) => state.id)
  const firstError = useFocusFirstError(() => {})
  /** Pending saves by routine. */
  const [pendingSaves] = useState(() => new Map<EditedRoutine, PendingSave>())
  const comparison = useComparisonPlan({
    edited,
    personaName,
    trackSave,
    onCreated: () => onSaved(true),
  })

  async function confirmAndSaveRoutine() {
    if (edited.getState().hasUnloadedSteps && !(await edited.runSave(edited.loadChangedSteps)))
      return
    const { id: idBeforeSave, form: sentForm } = edited.getState()
    if (!confirmStepCount(sentForm)) return
    const result = edited.runSave(() => trackSave(edited.save, sentForm))
    pendingSaves.set(edited, { sentForm, result })
    const isSaved = await result
    pendingSaves.delete(edited)
    if (isSaved) onSaved(idBeforeSave === null)
  }

  /**
   * Handles another click on the save button while a save is pending. Once that save has ended,
   * saves the edits that were made since the first click. Without such edits, it was a double click
   * and is ignored.
   */
  async function saveEditsMadeDuringSave(latestForm: RoutineEditForm) {
    const pendingSave = pendingSaves.get(edited)
    if (!pendingSave || latestForm === pendingSave.sentForm) return
    const saveRemainingEdits = async () => {
      const isFirstSaveSuccessful = await pendingSave.result
      if (isFirstSaveSuccessful && edited.isDirty()) await validateAndSubmitRoutine()
      // Throw an error so that the edits still count as unsaved. The reason is already displayed,
      // and the code "aborted" prevents a second error message.
      if (edited.isDirty()) throw new RequestError('Some changes weren’t saved.', 'aborted')
    }
    await trackSave(saveRemainingEdits, latestForm).catch(() => {})
  }

  async function validateAndSubmitRoutine(): Promise<void> {
    const { id: routineId, form, saved, reviewedTask, ...state } = edited.getState()
    if (state.saving) return saveEditsMadeDuringSave(form)
    if (state.uploads.length > 0 || state.isDictating) return
    edited.clearError()
    firstError.rememberSubmittedForm()
    if (firstError.reportIncompleteField()) return undefined
    if (!form.name.trim())
      return edited.showErrors('Routine name is required.', { name: 'Routine name is required.' })
    if (form.routine_mode === 'compare') return void comparison.loadPlan()
    if (!form.taskDescription.trim())
      return edited.showErrors(`The “What should ${personaName} do?” field is required.`, {
        system_prompt: `Describe what you want ${personaName} to do.`,
      })
    if (shouldReviewStepsBeforeSave(routineId, form, saved, reviewedTask))
      return setPendingReview({ routine: edited, form })
    return confirmAndSaveRoutine()
  }

  const stepReviewDialog = pendingReview?.routine === edited && id && (
    <PlanDriftDialog
      routineId={id}
      description={pendingReview.form.taskDescription}
      steps={pendingReview.form.steps}
      personaName={personaName}
      onClose={() => setPendingReview(null)}
      onApplied={async (hasChanges) => {
        edited.markStepsReviewed(pendingReview.form.taskDescription, hasChanges)
        if (hasChanges) await edited.loadChangedSteps()
        setPendingReview(null)
        void confirmAndSaveRoutine()
      }}
    />
  )
  function getStageForAssistant() {
    if (pendingReview) return 'review_changes'
    return comparison.dialog ? 'preview' : 'configuration'
  }
  return {
    submit: validateAndSubmitRoutine,
    dialog: stepReviewDialog || comparison.dialog,
    isPreviewing: comparison.isLoading,
    progress: comparison.progress,
    stage: getStageForAssistant(),
  }
}

/** Asks for confirmation if a routine has unusually many steps. */
function confirmStepCount({ steps, shape, is_conformance_recipe }: RoutineEditForm): boolean {
  const isLarge =
    shape === 'multi' && !is_conformance_recipe && steps.length > MAX_STEPS_WITHOUT_CONFIRMATION
  return (
    !isLarge ||
    confirmAction(`This proposal has ${steps.length} steps. Confirm you want a routine this large.`)
  )
}
