import { confirmAction } from '../page/browserDialogs.ts'
import type { UnsavedInput } from './unsavedInput.ts'
import { createLeaveAfterSaveController } from './pendingLeave.ts'

export type UnsavedInputTracker = ReturnType<typeof createUnsavedInputTracker>

interface TrackerOptions {
  /**
   * The question to ask before input is discarded, unless the form or the navigation has its own.
   */
  question?: string | undefined
  /** Called when a save ends after the panel was closed. Returns whether the panel opens again. */
  onSaveEnd?: (hasSucceeded: boolean) => boolean
  pendingLeave?: ReturnType<typeof createLeaveAfterSaveController>
}

/** Tracks all unsaved input of one panel, in any number of forms. */
export function createUnsavedInputTracker(
  isOpen: () => boolean,
  {
    question: defaultQuestion,
    onSaveEnd = () => false,
    pendingLeave = createLeaveAfterSaveController(),
  }: TrackerOptions = {},
) {
  const inputs = new Set<UnsavedInput>()
  const getDirtyInputs = () =>
    isOpen() ? [...inputs].filter((input) => input.isDirty() && !input.isSaving()) : []
  const discardInputs = (all: readonly UnsavedInput[]) => all.forEach((input) => input.discard())
  const discardAllUnsavedInputs = () =>
    inputs.forEach((input) => {
      input.discard()
      input.setDetached(true)
    })
  const isAnyInputSaving = () => [...inputs].some((input) => input.isDirty() && input.isSaving())

  function confirmAndLeave(
    leavingInputs: Iterable<UnsavedInput>,
    onLeave: () => void,
    question = defaultQuestion,
  ) {
    // If the panel is closed and will reopen after a pending save, ignore other navigation. It
    // wasn't started by the user, but for example by `onSaved`, and would keep the panel from
    // reopening.
    if (!isOpen() && pendingLeave.isPending()) return
    pendingLeave.cancel()
    const awaited = [...leavingInputs].filter((input) => input.delaysLeaving())
    if (awaited.length > 0)
      return pendingLeave.wait(awaited, () => confirmAndLeave(leavingInputs, onLeave, question))
    const all = isOpen() ? [...leavingInputs] : []
    // These represent `keptIn` objects. The objects are removed as well, so the input that they keep
    // would be lost.
    const containerInputs = all.filter((input) => input.container())
    const lostInputs = all.filter((input) =>
      input.isLostWithForm(containerInputs.map((containerInput) => containerInput.container())),
    )
    if (!confirmDiscardInputs(lostInputs, question)) return
    discardInputs([...lostInputs, ...containerInputs])
    onLeave()
  }

  function reopenPanelWhenSaved(reopen: () => void) {
    const awaited = [...inputs].filter((input) => input.delaysLeaving())
    if (awaited.length > 0) pendingLeave.wait(awaited, () => reopenPanelWhenSaved(reopen))
    else reopen()
  }

  return {
    isOpen,
    question: defaultQuestion,
    pendingLeave,
    add(input: UnsavedInput) {
      inputs.add(input)
      return (): void => void inputs.delete(input)
    },
    /** Whether the form of this input is still displayed. */
    isInView: (input: UnsavedInput) => isOpen() && inputs.has(input),
    isSaving: isAnyInputSaving,
    /** Whether all unsaved input is being saved in the background. */
    isOnlySavingInBackground: () =>
      [...inputs].every((input) => !input.isDirty() || input.isBackgroundSave()),
    /** Whether the user has to wait for a save before leaving the panel. */
    delaysLeaving: () => [...inputs].some((input) => input.delaysLeaving()),
    /**
     * Call this when a save has ended. Returns true if the panel was closed during the save and
     * reopens because the save has failed.
     */
    handleSaveEnd(input: UnsavedInput, hasSucceeded: boolean): boolean {
      input.setDetached(false)
      // If the form was removed, the panel doesn't reopen, even if the save failed.
      const isOver = hasSucceeded || !inputs.has(input)
      void pendingLeave.handleSaveEnd(input, isOver)
      return !isOpen() && !(isOver && isAnyInputSaving()) && onSaveEnd(isOver)
    },
    /** Whether closing the panel now would lose input. */
    isDirty: () => getDirtyInputs().length > 0,
    /** The section that contains the first unsaved input. */
    getFirstDirtySection: () => getDirtyInputs()[0]?.section() ?? null,
    /**
     * Asks whether to discard unsaved input before the panel closes, and returns the answer. The
     * input is kept until `discard` is called.
     */
    confirmClose: (): boolean => confirmDiscardInputs(getDirtyInputs(), defaultQuestion),
    discard: () => discardInputs(getDirtyInputs()),
    /** Discards all input, even if it is being saved. */
    discardAll: discardAllUnsavedInputs,
    /**
     * Call this before navigation within the panel that would remove its forms. Waits for pending
     * saves, asks whether to discard unsaved input, and then calls `onLeave`.
     */
    confirmLeave: (onLeave: () => void, question?: string) =>
      confirmAndLeave(inputs, onLeave, question),
    /** Calls `reopen`, which opens the panel again, once pending saves have finished. */
    reopenWhenSaved: reopenPanelWhenSaved,
    /**
     * For navigation that can't wait for pending saves. Asks whether to discard unsaved input, and
     * discards it if the user agrees. Returns whether the navigation can continue.
     */
    confirmLeaveNow(): boolean {
      pendingLeave.cancel()
      const canLeave = confirmDiscardInputs(getDirtyInputs(), defaultQuestion)
      if (canLeave) discardAllUnsavedInputs()
      return canLeave
    },
    /** Like `confirmLeave`, for the input of a single form. */
    confirmLeaveInput: (input: UnsavedInput, onLeave: () => void, question?: string) =>
      confirmAndLeave([input], onLeave, question),
  }
}

/**
 * Asks whether to discard all input that would be lost. Shows only one question: that of the last
 * form that has its own, or else `question`.
 */
function confirmDiscardInputs(
  discardedInputs: readonly UnsavedInput[],
  question = 'Discard unsaved changes?',
): boolean {
  const ownQuestion = discardedInputs.map((input) => input.question()).findLast(Boolean)
  return discardedInputs.length === 0 || confirmAction(ownQuestion ?? question)
}
