import { useRef, useState } from 'react'
import { confirmAction } from '../../kit/ui/index.ts'
import { RequestError } from '../../lib/http.ts'
import { useUnsavedFormRegistry, type UnsavedForm } from './unsavedFormRegistry.ts'

/** Unsaved input in a form that the user has agreed to discard once another change is saved. */
export interface InputToDiscard extends UnsavedForm {
  formName: string
  /** The values that the form had when the user agreed. */
  confirmedValues: object
}

interface ConfirmedSave {
  /** Name of the form that is saved. Undefined if the user clicked a button outside the forms. */
  submittedForm?: string | undefined
  inputToDiscard: readonly InputToDiscard[]
}

/**
 * Saves changes to an opened goal, which has several forms. A change can make the unsaved input in
 * the other forms outdated. Each save therefore has these steps:
 *
 * 1. `confirmDiscardOthers` asks whether to discard the input in the other forms. If the user
 *    cancels, nothing is saved.
 * 2. `saveAndDiscard` saves the change, and then discards the other input, except what the user has
 *    typed since. If the save failed, it's all kept.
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
  const formsAlreadyConfirmed = useRef(new Set<string>())

  /** Runs both steps. Rejects if the user cancels. */
  async function confirmAndSave<Result>(
    save: () => Promise<Result>,
    submittedForm?: string,
  ): Promise<Result> {
    const inputToDiscard = confirmDiscardOthers(submittedForm)
    if (!inputToDiscard) throw createSaveCanceledError()
    return saveAndDiscard(save, { submittedForm, inputToDiscard })
  }

  /**
   * Asks whether to discard the unsaved input in all forms except `submittedForm`, and returns this
   * input for `saveAndDiscard`. Returns null if the user cancels.
   */
  function confirmDiscardOthers(submittedForm?: string): InputToDiscard[] | null {
    const otherForms = [...unsavedForms.current].filter(
      ([formName]) =>
        formName !== submittedForm &&
        !savingForms.current.has(formName) &&
        !formsAlreadyConfirmed.current.has(formName),
    )
    if (otherForms.length > 0 && !confirmAction(DISCARD_OTHERS)) return null
    for (const [formName] of otherForms) formsAlreadyConfirmed.current.add(formName)
    return otherForms.map(([formName, form]) => ({
      ...form,
      formName,
      confirmedValues: form.getValues(),
    }))
  }

  async function saveAndDiscard<Result>(
    save: () => Promise<Result>,
    { submittedForm, inputToDiscard }: ConfirmedSave,
  ): Promise<Result> {
    if (submittedForm) savingForms.current.add(submittedForm)
    setPendingSaveCount((count) => count + 1)
    let isSaved = false
    try {
      const result = await save()
      isSaved = true
      return result
    } finally {
      for (const { formName, confirmedValues, discardIfUnchanged } of inputToDiscard) {
        formsAlreadyConfirmed.current.delete(formName)
        // If the user has submitted this form in the meantime, its input is being saved.
        const shouldDiscard = isSaved && !savingForms.current.has(formName)
        if (shouldDiscard) discardIfUnchanged(confirmedValues)
      }
      if (submittedForm) savingForms.current.delete(submittedForm)
      setPendingSaveCount((count) => count - 1)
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
    confirmAndSave,
    confirmDiscardOthers,
    saveAndDiscard,
  }
}

const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'

/** The error if the user wants to keep the input in the other forms. It's never displayed. */
export const createSaveCanceledError = () => new RequestError('Nothing was changed.', 'aborted')
