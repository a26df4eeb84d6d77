import { confirmDiscard, confirmRemovingForms } from './confirmDiscard.ts'
import { createFormInputs } from './formInputs.ts'
import type { UnsavedInput } from './unsavedInput.ts'
import { createPendingLeave, type PendingLeave } from './pendingLeave.ts'

export type UnsavedInputTracker = ReturnType<typeof createUnsavedInputTracker>

interface TrackerOptions {
  /**
   * The question to ask before input is discarded, unless the form or the navigation has its own.
   */
  question?: string | undefined
  /**
   * Called when a save ends after the panel was closed. If the save has failed, returns whether the
   * panel opens again.
   */
  onSaveEnd?: (hasSucceeded: boolean) => boolean
  /** Makes navigation wait for saves. The parts of a panel share that of the panel. */
  pendingLeave?: PendingLeave
}

/**
 * Tracks all unsaved input of one panel, in any number of forms. The user can lose it in two ways:
 *
 * - by leaving a form (`confirmLeave`): navigation within the panel removes the form.
 * - by closing the panel (`confirmClose`): it is hidden, but stays mounted until pending saves have
 *   ended, so that it can open again if one of them fails (`handleSaveEnd`).
 */
export function createUnsavedInputTracker(
  isOpen: () => boolean,
  {
    question: defaultQuestion,
    onSaveEnd = () => false,
    pendingLeave = createPendingLeave(),
  }: TrackerOptions = {},
) {
  const { inputs, getUnsaved, ...formInputs } = createFormInputs(isOpen)

  return {
    ...formInputs,
    isOpen,
    question: defaultQuestion,
    pendingLeave,

    /**
     * Call this before navigation within the panel that would remove its forms, or only the forms of
     * `removedInputs`. Waits for pending saves, asks whether to discard unsaved input, and then calls
     * `onLeave`.
     */
    confirmLeave(
      onLeave: () => void,
      question = defaultQuestion,
      removedInputs: Iterable<UnsavedInput> = inputs,
    ) {
      // If the panel is closed and will reopen after a pending save, ignore other navigation. It
      // wasn't started by the user, but for example by `onSaved`, and would keep the panel from
      // reopening.
      if (!isOpen() && pendingLeave.isPending()) return
      pendingLeave.cancel()
      pendingLeave.runWhenSaved(removedInputs, () => {
        // Closing a panel has already discarded its unsaved input, so don't ask again.
        if (!isOpen() || confirmRemovingForms([...removedInputs], question)) onLeave()
      })
    },

    /**
     * Asks whether to discard unsaved input before the panel closes, and returns the answer. The
     * input is kept until `discardUnsaved` is called.
     */
    confirmClose: () => confirmDiscard(getUnsaved(), defaultQuestion),
    /** Calls `reopen`, which opens the panel again, once pending saves have finished. */
    reopenWhenSaved: (reopen: () => void) => pendingLeave.runWhenSaved(inputs, reopen),
    /**
     * Call this when a save has ended. Returns true if the panel was closed during the save and
     * reopens because the save has failed.
     */
    handleSaveEnd(input: UnsavedInput, hasSucceeded: boolean): boolean {
      // The user may have left without waiting for this save. The next one delays leaving again.
      input.setLeftDuringSave(false)
      // Without the form, the panel can't show the input again, so treat a failure like a success.
      const hasFailed = !hasSucceeded && inputs.has(input)
      void pendingLeave.handleSaveEnd(input, !hasFailed)
      if (isOpen()) return false
      if (hasFailed) return onSaveEnd(false)
      // The panel has only finished saving once the last save has ended.
      if (!formInputs.isSaving()) onSaveEnd(true)
      return false
    },
  }
}
