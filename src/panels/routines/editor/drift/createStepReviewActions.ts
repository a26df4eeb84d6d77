import type { StoreApi } from 'zustand/vanilla'
import { loadRoutineEditForm } from '../loadRoutineEditForm.ts'
import { mergePreferringAdaptedPrompts } from '../mergeEdits.ts'
import type { RoutineStoreState } from '../routineStoreState.ts'

/**
 * Returns functions to call after the user has reviewed the steps of a routine, because its task
 * has changed.
 */
export const createStepReviewActions = ({ getState, setState }: StoreApi<RoutineStoreState>) => ({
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
   * Loads the steps and prompts that the service has changed for a new task description. Saving the
   * form without them would undo these changes.
   */
  async loadChangedSteps() {
    const { form: latestForm } = await loadRoutineEditForm(getState().id)
    setState(({ form: editedForm, savedForm }) => ({
      savedForm: latestForm,
      form: mergePreferringAdaptedPrompts({
        edited: editedForm,
        base: savedForm,
        latest: latestForm,
      }),
      hasUnloadedSteps: false,
    }))
  },
})
