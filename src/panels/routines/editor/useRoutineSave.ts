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
 * Saves routines. If the user edits a routine during its save and clicks the save button again, the
 * edits are submitted once that save has ended. Without edits, it was a double click and is ignored.
 */
export function useRoutineSave(trackSave: Unsaved['trackSave']) {
  // The user can open another routine while one is being saved, so there can be several saves.
  const [pendingSaves] = useState(() => new Map<RoutineStore, PendingSave>())

  return {
    /** Returns whether the save was successful. If not, the editor shows why. */
    save(routineStore: RoutineStore): Promise<boolean> {
      const { form: sentForm } = routineStore.getState()
      const result = routineStore.runExclusively(() => trackSave(routineStore.save, sentForm))
      pendingSaves.set(routineStore, { sentForm, result })
      void result.then(() => pendingSaves.delete(routineStore))
      return result
    },

    /** Call this for a click during the save. `submit` submits the routine again. */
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
