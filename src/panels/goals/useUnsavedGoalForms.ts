import { useRef, useState } from 'react'
import { confirmAction } from '../../kit/ui/index.ts'
import { RequestError } from '../../lib/http.ts'
import { useUnsavedFormRegistry } from './unsavedFormRegistry.ts'

export interface SaveOptions {
  /** Name of the form that is saved. Undefined if the user clicked a button outside the forms. */
  submittedForm?: string | undefined
  /**
   * The result of `confirmDiscardOthers`, if the user was already asked. Changes that are displayed
   * before they are saved have to ask first.
   */
  discardAfterSave?: DiscardAfterSave
}

/**
 * Discards the input in the other forms, to which the user has agreed. Call this when the save has
 * ended, even if it has failed: the input is then kept.
 */
export type DiscardAfterSave = (isSaved: boolean) => void

/**
 * Saves changes to an opened goal, which has several forms. A change can make the unsaved input in
 * the other forms outdated. Each save therefore has these steps:
 *
 * 1. Ask the user whether to discard the input in the other forms. If not, nothing is saved.
 * 2. Save the change.
 * 3. Discard the other input, except what the user has typed since. If the save failed, keep it all.
 */
export function useUnsavedGoalForms() {
  const { unsavedForms, hasUnsavedInput, register, unregister } = useUnsavedFormRegistry()
  const [pendingSaveCount, setPendingSaveCount] = useState(0)
  /** Names of the forms that are being saved. Saving something else doesn't discard their input. */
  const savingForms = useRef(new Set<string>())
  /**
   * Names of the forms whose input will be discarded once a pending save succeeds. The user has
   * already agreed, so don't ask about these forms again.
   */
  const formsToDiscard = useRef(new Set<string>())

  /** Runs `save`, which changes the goal, with the steps above. Rejects if the user cancels. */
  async function saveAndDiscardOtherForms<Result>(
    save: () => Promise<Result>,
    { submittedForm, ...options }: SaveOptions = {},
  ): Promise<Result> {
    const discardAfterSave = options.discardAfterSave ?? confirmDiscardOthers(submittedForm)
    if (!discardAfterSave) throw createSaveCanceledError()

    if (submittedForm) savingForms.current.add(submittedForm)
    setPendingSaveCount((count) => count + 1)
    let isSaved = false
    try {
      const result = await save()
      isSaved = true
      return result
    } finally {
      discardAfterSave(isSaved)
      if (submittedForm) savingForms.current.delete(submittedForm)
      setPendingSaveCount((count) => count - 1)
    }
  }

  /**
   * Asks whether to discard the unsaved input in all forms except `submittedForm`. Returns null if
   * the user cancels.
   */
  function confirmDiscardOthers(submittedForm?: string): DiscardAfterSave | null {
    const otherForms = [...unsavedForms.current].filter(
      ([formName]) =>
        formName !== submittedForm &&
        !savingForms.current.has(formName) &&
        !formsToDiscard.current.has(formName),
    )
    if (otherForms.length > 0 && !confirmAction(DISCARD_OTHERS)) return null

    const confirmedForms = otherForms.map(([formName, form]) => ({
      formName,
      form,
      confirmedValues: form.getValues(),
    }))
    for (const { formName } of confirmedForms) formsToDiscard.current.add(formName)

    return function discardAfterSave(isSaved) {
      for (const { formName, form, confirmedValues } of confirmedForms) {
        formsToDiscard.current.delete(formName)
        // If the user has submitted this form in the meantime, its input is being saved.
        const shouldDiscard = isSaved && !savingForms.current.has(formName)
        if (shouldDiscard) form.discardIfUnchanged(confirmedValues)
      }
    }
  }

  return {
    hasUnsavedInput,
    /**
     * Whether a change to the goal is being saved. "Undo last change" is then disabled, because it
     * isn't certain yet which change is the last one.
     */
    isSaving: pendingSaveCount > 0,
    register,
    unregister,
    confirmDiscardOthers,
    saveAndDiscardOtherForms,
  }
}

const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'

/** The error if the user wants to keep the input in the other forms. It's never displayed. */
export const createSaveCanceledError = () => new RequestError('Nothing was changed.', 'aborted')
