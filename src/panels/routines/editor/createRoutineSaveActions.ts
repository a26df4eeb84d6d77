import type { StoreApi } from 'zustand/vanilla'
import { isAbortedRequest } from '../../../kit/data/useActionRunner.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { getFieldErrorMessages } from '../../../lib/http.ts'
import type { RoutineStoreState } from './routineStoreState.ts'
import { loadRoutineEditForm } from './loadRoutineEditForm.ts'
import { mergeStepByStep } from './mergeEdits.ts'
import { saveRoutine } from './save.ts'

/** Returns functions that save the routine in the editor and show its errors. */
export function createRoutineSaveActions({ getState, setState }: StoreApi<RoutineStoreState>) {
  function showSaveErrorUnlessAborted(failure: unknown) {
    if (!isAbortedRequest(failure))
      setState({
        submitError: getErrorMessage(failure),
        fieldErrors: getFieldErrorMessages(failure),
      })
  }

  return {
    /** Shows what the user has to correct before saving. */
    showErrors: (error: string, errors: RoutineStoreState['fieldErrors'] = {}) =>
      setState({ submitError: error, fieldErrors: errors }),
    clearError: () => setState({ submitError: null, fieldErrors: {} }),

    /**
     * Runs a save, preview or creation, unless another one is still running. Shows errors in the
     * editor, and returns whether it succeeded.
     */
    async runExclusively(work: () => Promise<unknown>): Promise<boolean> {
      if (getState().saving) return false
      setState({ saving: true, submitError: null, fieldErrors: {} })
      try {
        await work()
        return true
      } catch (failure) {
        showSaveErrorUnlessAborted(failure)
        return false
      } finally {
        setState({ saving: false })
      }
    },

    /**
     * Saves the user's edits. Changes that others have saved since the routine was loaded are kept.
     * Call this within `runExclusively`, which shows errors.
     */
    async save() {
      const { id, editorData, form: formAtStart, savedForm } = getState()
      const newSavedForm =
        id === null
          ? formAtStart
          : mergeStepByStep({
              edited: formAtStart,
              base: savedForm,
              latest: (await loadRoutineEditForm(id)).form,
            })
      const savedId = await saveRoutine(id, newSavedForm, editorData?.isAdmin ?? false)
      setState(({ form: currentForm }) => ({
        savedForm: newSavedForm,
        // Keep what the user has edited during the save. If nothing was edited, use the same object
        // for both, so that `isDirty` doesn't have to compare them.
        form:
          currentForm === formAtStart
            ? newSavedForm
            : mergeStepByStep({ edited: currentForm, base: formAtStart, latest: newSavedForm }),
        id: savedId,
        savedAt: Date.now(),
        reviewedTask: null,
      }))
    },
  }
}
