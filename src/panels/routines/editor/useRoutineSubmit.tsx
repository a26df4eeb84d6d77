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

/** A routine as it was when the user clicked the save button, whose steps have to be reviewed. */
interface PendingReview {
  routine: EditedRoutine
  form: RoutineEditForm
}

/**
 * Handles a click on the editor's main button: validates the form, asks for a review if needed, and
 * saves.
 */
export function useRoutineSubmit({ edited, personaName, trackSave, onSaved }: SubmitOptions) {
  const [pendingReview, setPendingReview] = useState<PendingReview | null>(null)
  const id = useStore(edited, (state) => state.id)
  // Only used to report incomplete input, such as half a date. The form lists all other errors.
  const firstError = useFocusFirstError()
  // The user can open another routine while one is being saved, so there can be several saves.
  const [pendingSaves] = useState(() => new Map<EditedRoutine, PendingSave>())
  const comparison = useComparisonPlan({
    edited,
    personaName,
    trackSave,
    onCreated: () => onSaved(true),
  })

  async function confirmAndSaveRoutine() {
    if (
      edited.getState().hasUnloadedSteps &&
      !(await edited.runExclusively(edited.loadChangedSteps))
    )
      return
    const { id: idBeforeSave, form: sentForm } = edited.getState()
    if (!confirmStepCount(sentForm)) return
    const result = edited.runExclusively(() => trackSave(edited.save, sentForm))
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
    const { id: routineId, form, savedForm, reviewedTask, ...state } = edited.getState()
    if (state.saving) return saveEditsMadeDuringSave(form)
    if (state.uploads.length > 0 || state.isDictating) return
    if (!validateForm(form)) return
    if (form.routine_mode === 'compare') return void comparison.loadPlan()
    if (shouldReviewStepsBeforeSave(routineId, form, savedForm, reviewedTask))
      return setPendingReview({ routine: edited, form })
    return confirmAndSaveRoutine()
  }

  /** Returns whether the form can be submitted. If not, shows what the user has to correct. */
  function validateForm(form: RoutineEditForm): boolean {
    edited.clearError()
    firstError.rememberSubmittedForm()
    if (firstError.reportIncompleteField()) return false
    if (!form.name.trim()) {
      edited.showErrors('Routine name is required.', { name: 'Routine name is required.' })
      return false
    }
    // A comparison doesn't need a task, and `loadPlan` checks its documents.
    if (form.routine_mode !== 'compare' && !form.taskDescription.trim()) {
      edited.showErrors(`The “What should ${personaName} do?” field is required.`, {
        system_prompt: `Describe what you want ${personaName} to do.`,
      })
      return false
    }
    return true
  }

  // If the user has opened another routine, the dialog waits until they return.
  const displayedReview = pendingReview?.routine === edited ? pendingReview : null
  const stepReviewDialog = displayedReview && id && (
    <PlanDriftDialog
      routineId={id}
      description={displayedReview.form.taskDescription}
      steps={displayedReview.form.steps}
      personaName={personaName}
      onClose={() => setPendingReview(null)}
      onApplied={async (hasChanges) => {
        edited.markStepsReviewed(displayedReview.form.taskDescription, hasChanges)
        if (hasChanges) await edited.loadChangedSteps()
        setPendingReview(null)
        void confirmAndSaveRoutine()
      }}
    />
  )
  function getStageForAssistant() {
    // This includes a review whose dialog isn't displayed yet.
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
