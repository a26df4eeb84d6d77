import { confirmAction } from '../page/browserDialogs.ts'
import type { UnsavedInput } from './unsavedInput.ts'
import { createPendingLeave } from './pendingLeave.ts'

export type UnsavedInputTracker = ReturnType<typeof createUnsavedInputTracker>

interface TrackerOptions {
  /**
   * The question to ask before input is discarded, unless the form or the navigation has its own.
   */
  question?: string | undefined
  /** Called when a save ends after the panel was closed. Returns whether the panel opens again. */
  onSaveEnd?: (hasSucceeded: boolean) => boolean
  /** Makes navigation wait for saves. The parts of a panel share that of the panel. */
  pendingLeave?: ReturnType<typeof createPendingLeave>
}

/** Tracks all unsaved input of one panel, in any number of forms. */
export function createUnsavedInputTracker(
  isOpen: () => boolean,
  {
    question: defaultQuestion,
    onSaveEnd = () => false,
    pendingLeave = createPendingLeave(),
  }: TrackerOptions = {},
) {
  /** The input of each mounted form. */
  const inputs = new Set<UnsavedInput>()
  const getDirtyInputs = () =>
    isOpen() ? [...inputs].filter((input) => input.isDirty() && !input.isSaving()) : []
  const isAnyInputSaving = () => [...inputs].some((input) => input.isDirty() && input.isSaving())

  const confirmClose = () => confirmDiscardInputs(getDirtyInputs(), defaultQuestion)

  function discardAll() {
    for (const input of inputs) {
      input.discard()
      // A pending save continues, but navigation no longer waits for it.
      input.setLeftDuringSave(true)
    }
  }

  /** Waits for pending saves, asks whether to discard unsaved input, and then calls `onLeave`. */
  function leaveForms(
    formInputs: Iterable<UnsavedInput>,
    onLeave: () => void,
    question = defaultQuestion,
  ) {
    // If the panel is closed and will reopen after a pending save, ignore other navigation. It
    // wasn't started by the user, but for example by `onSaved`, and would keep the panel from
    // reopening.
    if (!isOpen() && pendingLeave.isPending()) return
    pendingLeave.cancel()
    pendingLeave.runWhenSaved(formInputs, () => {
      const removedInputs = isOpen() ? [...formInputs] : []
      // An entry with a `container` stands for a `useKeptForms()` object. If the object is removed,
      // the input of all forms that it keeps is lost, too.
      const containerInputs = removedInputs.filter((input) => input.container())
      const containers = containerInputs.map((input) => input.container())
      const lostInputs = removedInputs.filter((input) => input.isLostWithForm(containers))
      if (!confirmDiscardInputs(lostInputs, question)) return
      for (const input of [...lostInputs, ...containerInputs]) input.discard()
      onLeave()
    })
  }

  return {
    isOpen,
    question: defaultQuestion,
    pendingLeave,

    /** Call this when a form is mounted, and the returned function when it is unmounted. */
    add(input: UnsavedInput) {
      inputs.add(input)
      return (): void => void inputs.delete(input)
    },
    /** Whether the form of this input is still mounted, and its panel open. */
    isFormOpen: (input: UnsavedInput) => isOpen() && inputs.has(input),

    /** Whether closing the panel now would lose input. */
    isDirty: () => getDirtyInputs().length > 0,
    /** The section that contains the first unsaved input. */
    getFirstDirtySection: () => getDirtyInputs()[0]?.section() ?? null,
    isSaving: isAnyInputSaving,
    /** Whether all unsaved input is being saved in the background. */
    isOnlySavingInBackground: () =>
      [...inputs].every((input) => !input.isDirty() || input.isBackgroundSave()),
    /** Whether the user has to wait for a save before leaving the panel. */
    delaysLeaving: () => [...inputs].some((input) => input.delaysLeaving()),

    /**
     * Call this before navigation within the panel that would remove its forms. Waits for pending
     * saves, asks whether to discard unsaved input, and then calls `onLeave`.
     */
    confirmLeave: (onLeave: () => void, question?: string) => leaveForms(inputs, onLeave, question),
    /** Like `confirmLeave`, for a single form. */
    confirmLeaveForm: (input: UnsavedInput, onLeave: () => void, question?: string) =>
      leaveForms([input], onLeave, question),
    /**
     * For navigation that can't wait for pending saves. Asks whether to discard unsaved input, and
     * discards it if the user agrees. Returns whether the navigation can continue.
     */
    confirmLeaveNow(): boolean {
      pendingLeave.cancel()
      const canLeave = confirmClose()
      if (canLeave) discardAll()
      return canLeave
    },

    /**
     * Asks whether to discard unsaved input before the panel closes, and returns the answer. The
     * input is kept until `discard` is called.
     */
    confirmClose,
    discard: () => getDirtyInputs().forEach((input) => input.discard()),
    /** Discards all input, even if it is being saved. */
    discardAll,
    /** Calls `reopen`, which opens the panel again, once pending saves have finished. */
    reopenWhenSaved: (reopen: () => void) => pendingLeave.runWhenSaved(inputs, reopen),

    /**
     * Call this when a save has ended. Returns true if the panel was closed during the save and
     * reopens because the save has failed.
     */
    handleSaveEnd(input: UnsavedInput, hasSucceeded: boolean): boolean {
      input.setLeftDuringSave(false)
      // Without the form, the panel can't show the input again, so treat a failure like a success.
      const hasFailed = !hasSucceeded && inputs.has(input)
      void pendingLeave.handleSaveEnd(input, !hasFailed)
      if (isOpen()) return false
      if (hasFailed) return onSaveEnd(false)
      // The panel has only finished saving once the last save has ended.
      return !isAnyInputSaving() && onSaveEnd(true)
    },
  }
}

/**
 * Asks whether to discard all input that would be lost. Shows only one question: that of the last
 * form that has its own, or else `question`.
 */
function confirmDiscardInputs(
  lostInputs: readonly UnsavedInput[],
  question = 'Discard unsaved changes?',
): boolean {
  if (lostInputs.length === 0) return true
  const ownQuestion = lostInputs.map((input) => input.question()).findLast(Boolean)
  return confirmAction(ownQuestion ?? question)
}
