import type { UnsavedInput } from './unsavedInput.ts'

/** The input of all mounted forms of a panel, or of one part of it. */
export function createFormInputs(isPanelOpen: () => boolean) {
  const inputs = new Set<UnsavedInput>()
  /** Closing a panel discards its unsaved input, so a closed panel has none. */
  const getUnsaved = () =>
    isPanelOpen() ? [...inputs].filter((input) => input.getStatus() === 'unsaved') : []

  return {
    inputs,
    getUnsaved,
    /** Call this when a form is mounted, and the returned function when it is unmounted. */
    add(input: UnsavedInput) {
      inputs.add(input)
      return (): void => void inputs.delete(input)
    },
    /** Whether the form of this input is still mounted, and its panel open. */
    isFormOpen: (input: UnsavedInput) => isPanelOpen() && inputs.has(input),

    /** Whether closing the panel now would lose input. Input that is being saved doesn't count. */
    hasUnsavedInput: () => getUnsaved().length > 0,
    /** The section that contains the first unsaved input. */
    getFirstUnsavedSection: () => getUnsaved()[0]?.section() ?? null,
    /** Whether the input of any form is being saved. */
    isSaving: () => [...inputs].some((input) => input.getStatus() === 'saving'),
    /** Whether all input is saved, or is being saved in the background. */
    isOnlySavingInBackground: () =>
      [...inputs].every((input) => input.getStatus() === 'saved' || isBackgroundSave(input)),
    /** Whether the user has to wait for a save before leaving the forms. */
    delaysLeaving: () => [...inputs].some((input) => input.delaysLeaving()),

    /** Discards all unsaved input, except for what is being saved. */
    discardUnsaved: () => getUnsaved().forEach((input) => input.discard()),
    /** Discards all unsaved input, even if it is being saved. */
    discardAll() {
      for (const input of inputs) {
        input.discard()
        // A pending save continues, but navigation no longer waits for it.
        input.setLeftDuringSave(true)
      }
    },
  }
}

/**
 * Whether the input is being saved in the background: the save continues without the form, and
 * leaving the form doesn't wait for it.
 */
const isBackgroundSave = (input: UnsavedInput) =>
  input.getStatus() === 'saving' && input.keptBy() !== undefined && !input.delaysLeaving()
