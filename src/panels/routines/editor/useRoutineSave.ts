import { useState } from 'react'
import type { Unsaved } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/ui/index.ts'
import { RequestError } from '../../../lib/http.ts'
import type { EditedRoutine } from './createEditedRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'
import { MAX_STEPS_WITHOUT_CONFIRMATION } from './save.ts'

interface RoutineSaveOptions {
  edited: EditedRoutine
  /** `save` of the panel's `useUnsavedWorkTracker`, which keeps track of unsaved input. */
  trackSave: Unsaved['save']
  onSaved: (isCreated: boolean) => void
}

interface PendingSave {
  sentForm: RoutineEditForm
  /** Resolves with whether the save was successful. */
  result: Promise<boolean>
}

/** Returns functions that save the routine in the editor. The editor shows their errors. */
export function useRoutineSave({ edited, trackSave, onSaved }: RoutineSaveOptions) {
  // The user can open another routine while one is being saved, so there can be several saves.
  const [pendingSaves] = useState(() => new Map<EditedRoutine, PendingSave>())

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
   * Handles another click on the save button while a save is pending. Once that save has ended,
   * calls `submitAgain` to save the edits that were made since the first click. Without such edits,
   * it was a double click and is ignored.
   */
  async function saveEditsMadeDuringSave(submitAgain: () => Promise<void>) {
    const pendingSave = pendingSaves.get(edited)
    const { form: latestForm } = edited.getState()
    if (!pendingSave || latestForm === pendingSave.sentForm) return
    const saveRemainingEdits = async () => {
      const isFirstSaveSuccessful = await pendingSave.result
      if (isFirstSaveSuccessful && edited.isDirty()) await submitAgain()
      // `trackSave` only knows that the edits are still unsaved if this throws. The editor already
      // shows the reason, and the code "aborted" prevents a second error message.
      if (edited.isDirty()) throw new RequestError('Some changes weren’t saved.', 'aborted')
    }
    await trackSave(saveRemainingEdits, latestForm).catch(() => {})
  }

  return { saveRoutine, saveEditsMadeDuringSave }
}

/** Asks for confirmation if a routine has unusually many steps. */
function confirmStepCount({ steps, shape, is_conformance_recipe }: RoutineEditForm): boolean {
  // The service creates the steps of a comparison, so their number isn't the user's choice.
  if (shape !== 'multi' || is_conformance_recipe) return true
  if (steps.length <= MAX_STEPS_WITHOUT_CONFIRMATION) return true
  return confirmAction(
    `This proposal has ${steps.length} steps. Confirm you want a routine this large.`,
  )
}
