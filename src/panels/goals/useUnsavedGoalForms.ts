import { useRef, useState } from 'react'
import { confirmAction } from '../../kit/ui/index.ts'
import { RequestError } from '../../lib/http.ts'
import { useUnsavedFormRegistry, type UnsavedForm } from './unsavedFormRegistry.ts'

/** Unsaved input in a form that the user has agreed to discard once another change is saved. */
interface InputToDiscard extends UnsavedForm {
  formName: string
  /** The values that the form had when the user agreed. */
  confirmedValues: object
}

/** A save that the user has confirmed. */
export interface ConfirmedSave {
  /** Name of the form that is saved. Undefined if the user clicked a button outside the forms. */
  submittedForm?: string | undefined
  inputToDiscard: readonly InputToDiscard[]
}

/**
 * Saves changes to an opened goal, which has several forms. A change can make the unsaved input in
 * the other forms outdated. Each save therefore has these steps:
 *
 * 1. `confirmSave` asks whether to discard the input in the other forms. If the user cancels, nothing
 *    is saved.
 * 2. `runConfirmedSave` saves the change, and then discards the other input, except what the user has
 *    typed since. If the save failed, it's all kept.
 */
export function useUnsavedGoalForms() {
  const { unsavedForms, hasUnsavedInput, register, unregister } = useUnsavedFormRegistry()
  const [runningSaveCount, setRunningSaveCount] = useState(0)
  /** The saves that haven't ended yet. Some may still wait for earlier changes. */
  const pendingSaves = useRef(new Set<ConfirmedSave>())
  const isBeingSaved = (formName: string) =>
    [...pendingSaves.current].some(({ submittedForm }) => submittedForm === formName)
  const willBeDiscarded = (formName: string) =>
    [...pendingSaves.current].some(({ inputToDiscard }) =>
      inputToDiscard.some((input) => input.formName === formName),
    )

  /** Runs both steps. Rejects if the user cancels. */
  async function confirmAndSave<Result>(
    save: () => Promise<Result>,
    submittedForm?: string,
  ): Promise<Result> {
    const confirmedSave = confirmSave(submittedForm)
    if (!confirmedSave) throw createSaveCanceledError()
    return runConfirmedSave(confirmedSave, save)
  }

  /** Returns null if the user cancels. */
  function confirmSave(submittedForm?: string): ConfirmedSave | null {
    const otherForms = [...unsavedForms.current].filter(
      ([formName]) =>
        formName !== submittedForm && !isBeingSaved(formName) && !willBeDiscarded(formName),
    )
    if (otherForms.length > 0 && !confirmAction(DISCARD_OTHERS)) return null
    const inputToDiscard = otherForms.map(([formName, form]) => ({
      ...form,
      formName,
      confirmedValues: form.getValues(),
    }))
    const confirmedSave = { submittedForm, inputToDiscard }
    pendingSaves.current.add(confirmedSave)
    return confirmedSave
  }

  async function runConfirmedSave<Result>(
    confirmedSave: ConfirmedSave,
    save: () => Promise<Result>,
  ): Promise<Result> {
    // A step that is sent again after a failure isn't confirmed again, so it isn't in the set yet.
    pendingSaves.current.add(confirmedSave)
    setRunningSaveCount((count) => count + 1)
    try {
      const result = await save()
      for (const {
        formName,
        confirmedValues,
        discardIfUnchanged,
      } of confirmedSave.inputToDiscard) {
        // If the user has submitted this form in the meantime, its input is being saved.
        if (!isBeingSaved(formName)) discardIfUnchanged(confirmedValues)
      }
      return result
    } finally {
      pendingSaves.current.delete(confirmedSave)
      setRunningSaveCount((count) => count - 1)
    }
  }

  return {
    hasUnsavedInput,
    /**
     * Whether a change to the goal is being saved. "Undo last change" is then disabled, because it
     * isn't certain yet which change is the last one.
     */
    isSaving: runningSaveCount > 0,
    register,
    unregister,
    confirmAndSave,
    confirmSave,
    runConfirmedSave,
  }
}

const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'

/** The error if the user wants to keep the input in the other forms. It's never displayed. */
export const createSaveCanceledError = () => new RequestError('Nothing was changed.', 'aborted')
