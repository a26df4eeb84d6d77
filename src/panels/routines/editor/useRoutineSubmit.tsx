import { useState } from 'react'
import type { Unsaved } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import { useComparisonPlan } from './comparison/useComparisonPlan.tsx'
import type { EditedRoutine } from './createEditedRoutineStore.ts'
import { shouldReviewStepsBeforeSave } from './drift/drift.ts'
import { useStepReview } from './drift/useStepReview.tsx'
import type { RoutineEditForm } from './form.ts'
import { MAX_STEPS_WITHOUT_CONFIRMATION } from './save.ts'
import { useRoutineValidation } from './useRoutineValidation.ts'

interface SubmitOptions {
  edited: EditedRoutine
  personaName: string
  /** `save` of the panel's `useUnsavedWorkTracker`, which keeps track of unsaved input. */
  trackSave: Unsaved['trackSave']
  onSaved: (isCreated: boolean) => void
}

interface PendingSave {
  sentForm: RoutineEditForm
  /** Resolves with whether the save was successful. */
  result: Promise<boolean>
}

/**
 * Handles a click on the editor's main button. After the form was validated, there are three cases:
 * - For a new comparison of documents, the user first confirms how they will be read.
 * - If the task of a routine with several steps has changed, the user first reviews the steps.
 * - Any other routine is saved immediately.
 */
export function useRoutineSubmit({ edited, personaName, trackSave, onSaved }: SubmitOptions) {
  const validateForm = useRoutineValidation(edited, personaName)
  const stepReview = useStepReview({ edited, personaName, onReviewed: () => void saveRoutine() })
  const comparison = useComparisonPlan({
    edited,
    personaName,
    trackSave,
    onCreated: () => onSaved(true),
  })
  // The user can open another routine while one is being saved, so there can be several saves.
  const [pendingSaves] = useState(() => new Map<EditedRoutine, PendingSave>())

  async function submitRoutine(): Promise<void> {
    const { id, form, savedForm, reviewedTask, saving, uploads, isDictating } = edited.getState()
    if (saving) return submitEditsMadeDuringSave()
    // The button is disabled then, but the user may have clicked it before, during another save.
    if (uploads.length > 0 || isDictating) return
    if (!validateForm(form)) return

    if (form.routine_mode === 'compare') void comparison.loadPlan()
    else if (shouldReviewStepsBeforeSave(id, form, savedForm, reviewedTask)) stepReview.start(form)
    else await saveRoutine()
  }

  async function saveRoutine() {
    // The service has changed the steps after a review, but loading them has failed. Saving the form
    // without them would undo these changes, so try again.
    const { hasUnloadedSteps } = edited.getState()
    if (hasUnloadedSteps && !(await edited.runExclusively(edited.loadChangedSteps))) return

    const { id: idBeforeSave, form: sentForm } = edited.getState()
    if (!confirmStepCount(sentForm)) return
    const result = edited.runExclusively(() => trackSave(edited.save, sentForm))
    pendingSaves.set(edited, { sentForm, result })
    const isSaved = await result
    pendingSaves.delete(edited)
    if (isSaved) onSaved(idBeforeSave === null)
  }

  /**
   * Handles another click during a save. If the user has edited the routine since the first click,
   * submits it again once the save has ended. Otherwise, it was a double click and is ignored.
   */
  async function submitEditsMadeDuringSave() {
    const pendingSave = pendingSaves.get(edited)
    const { form: editedForm } = edited.getState()
    if (!pendingSave || editedForm === pendingSave.sentForm) return
    const submitAfterPendingSave = async () => {
      const isFirstSaveSuccessful = await pendingSave.result
      if (isFirstSaveSuccessful && edited.isDirty()) await submitRoutine()
      // `trackSave` treats the edits as saved unless this throws an error.
      if (edited.isDirty()) throw createSilentError()
    }
    await trackSave(submitAfterPendingSave, editedForm).catch(() => {})
  }

  function getStageForAssistant() {
    if (stepReview.isPending) return 'review_changes'
    return comparison.dialog ? 'preview' : 'configuration'
  }
  return {
    submit: submitRoutine,
    dialog: stepReview.dialog || comparison.dialog,
    isPlanLoading: comparison.isLoading,
    progress: comparison.progress,
    stage: getStageForAssistant(),
  }
}

/**
 * Creates an error that isn't displayed, because of its kind "aborted". The editor already shows why
 * the edits weren't saved.
 */
const createSilentError = () => new RequestError('Some changes weren’t saved.', 'aborted')

/** Asks for confirmation if a routine has unusually many steps. */
function confirmStepCount({ steps, shape, is_conformance_recipe }: RoutineEditForm): boolean {
  // The service creates the steps of a comparison, so their number isn't the user's choice.
  if (shape !== 'multi' || is_conformance_recipe) return true
  if (steps.length <= MAX_STEPS_WITHOUT_CONFIRMATION) return true
  return confirmAction(
    `This proposal has ${steps.length} steps. Confirm you want a routine this large.`,
  )
}
