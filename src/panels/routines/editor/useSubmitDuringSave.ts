import { useState } from 'react'
import type { Unsaved } from '../../../kit/data/index.ts'
import { RequestError } from '../../../lib/http.ts'
import type { RoutineStore } from './createRoutineStore.ts'
import type { RoutineEditForm } from './form.ts'

interface PendingSave {
  sentForm: RoutineEditForm
  /** Resolves with whether the save was successful. */
  result: Promise<boolean>
}

/**
 * Handles clicks on the save button during a save. If the user has edited the routine since the first
 * click, the edits are submitted once that save has ended. Otherwise, it was a double click and is
 * ignored.
 */
export function useSubmitDuringSave(trackSave: Unsaved['trackSave']) {
  // The user can open another routine while one is being saved, so there can be several saves.
  const [pendingSaves] = useState(() => new Map<RoutineStore, PendingSave>())

  return {
    /** Call this when a save starts. */
    rememberSave(routineStore: RoutineStore, save: PendingSave) {
      pendingSaves.set(routineStore, save)
      void save.result.then(() => pendingSaves.delete(routineStore))
    },

    /** Call this on another click during the save. `submit` submits the routine again. */
    async submitEditsAfterSave(routineStore: RoutineStore, submit: () => Promise<void>) {
      const pendingSave = pendingSaves.get(routineStore)
      const { form: editedForm } = routineStore.getState()
      if (!pendingSave || editedForm === pendingSave.sentForm) return

      const submitEdits = async () => {
        const isFirstSaveSuccessful = await pendingSave.result
        if (isFirstSaveSuccessful && routineStore.isDirty()) await submit()
        // Tell `trackSave` that there are still unsaved edits. The editor already shows why.
        if (routineStore.isDirty()) throw new RequestError('Some changes weren’t saved.', 'aborted')
      }
      // Track the edits from now on, so that leaving doesn't ask the user whether to discard them.
      await trackSave(submitEdits, editedForm).catch(() => {})
    },
  }
}
