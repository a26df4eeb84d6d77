import type { StoreApi } from 'zustand/vanilla'
import { isAbortedRequest } from '../../../kit/data/useActionRunner.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { getFieldErrorMessages } from '../../../lib/http.ts'
import type { RoutineStoreState } from './routineStoreState.ts'
import { loadRoutineEditForm } from './form.ts'
import { mergePreferringAdaptedPrompts, mergeStepByStep, mergeFieldByField } from './mergeEdits.ts'
import { saveRoutine } from './save.ts'

/**
 * Returns functions that save the routine in the editor, show its errors, and load the steps that
 * the service has changed after a review.
 */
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
     * Applies the edits to the latest version, so that changes by other users aren't lost. Text
     * typed while the request is pending stays as an unsaved change. Call this within
     * `runExclusively`, which shows errors.
     */
    async save() {
      const { form: sentForm, savedForm, id: routineId, editorData } = getState()
      const latestForm = routineId === null ? sentForm : (await loadRoutineEditForm(routineId)).form
      const mergedForm = mergeStepByStep(sentForm, savedForm, latestForm)
      const savedId = await saveRoutine(routineId, mergedForm, editorData?.isAdmin ?? false)
      setState(({ form: currentForm }) => ({
        savedForm: mergedForm,
        // Without edits during the save, use the same object for both, so that `isDirty` doesn't have
        // to compare them.
        form:
          currentForm === sentForm
            ? mergedForm
            : mergeFieldByField(currentForm, sentForm, mergedForm),
        id: savedId,
        savedAt: Date.now(),
        reviewedTask: null,
      }))
    },

    /**
     * Remembers that the user has confirmed the steps for this task description. `hasChanges` means
     * that the service has changed the steps, so they must be reloaded before the next save.
     */
    markStepsReviewed: (reviewedTask: string, hasChanges: boolean) =>
      setState(({ hasUnloadedSteps }) => ({
        reviewedTask,
        hasUnloadedSteps: hasUnloadedSteps || hasChanges,
      })),
    /**
     * Loads the steps and prompts that the service has changed for a new task description. Saving
     * the form without them would undo these changes.
     */
    async loadChangedSteps() {
      const loaded = await loadRoutineEditForm(getState().id)
      setState(({ form, savedForm }) => ({
        savedForm: loaded.form,
        form: mergePreferringAdaptedPrompts(form, savedForm, loaded.form),
        hasUnloadedSteps: false,
      }))
    },
  }
}
