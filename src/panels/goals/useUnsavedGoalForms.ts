import { useEffect, useRef, useState } from 'react'
import { useStableCallback, type Form } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { RequestError } from '../../lib/http.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'

/** A form with unsaved input. */
interface UnsavedForm {
  getValues: () => object
  /** Discards the input, but keeps it if the user has typed more since it had these `values`. */
  discardIfUnchanged: (values: object) => void
}

/**
 * Call this when the save has ended. If it was successful, this discards the input in the other
 * forms, to which the user has already agreed.
 */
export type FinishDiscard = (isSaved: boolean) => void

export interface SaveOptions {
  /** Name of the form that is saved. Undefined if the user clicked a button outside the forms. */
  submittedForm?: string | undefined
  /**
   * The result of `confirmDiscardOthers`, if the user was already asked. Changes that are displayed
   * before they are saved have to ask first.
   */
  finishDiscard?: FinishDiscard
}

export type UnsavedGoalForms = ReturnType<typeof useUnsavedGoalForms>

/**
 * Saves changes to an opened goal, which has several forms. A change can make the unsaved input in
 * the other forms outdated. Each save therefore has these steps:
 *
 * 1. Ask the user whether to discard the input in the other forms. If not, nothing is saved.
 * 2. Save the change.
 * 3. Discard the other input, except what the user has typed since. If the save failed, keep it all.
 */
export function useUnsavedGoalForms() {
  const { unsavedForms, hasUnsavedInput, register, unregister } = useFormRegistry()
  const [pendingSaveCount, setPendingSaveCount] = useState(0)
  /** Names of the forms that are being saved. Saving something else doesn't discard their input. */
  const savingForms = useRef(new Set<string>())
  /**
   * Names of the forms whose input will be discarded once a pending save succeeds. The user has
   * already agreed, so don't ask about these forms again.
   */
  const formsToDiscard = useRef(new Set<string>())

  /**
   * Asks whether to discard the unsaved input in all forms except `submittedForm`. Returns a
   * function to call after the save, or null if the user cancels.
   */
  function confirmDiscardOthers(submittedForm?: string): FinishDiscard | null {
    const needsConfirmation = (formName: string) =>
      formName !== submittedForm &&
      !savingForms.current.has(formName) &&
      !formsToDiscard.current.has(formName)
    const otherForms = [...unsavedForms.current].filter(([formName]) => needsConfirmation(formName))
    if (otherForms.length > 0 && !confirmAction(DISCARD_OTHERS)) return null
    const confirmedForms = otherForms.map(([formName, form]) => ({
      formName,
      form,
      confirmedValues: form.getValues(),
    }))
    for (const { formName } of confirmedForms) formsToDiscard.current.add(formName)
    return (isSaved) => {
      for (const { formName, form, confirmedValues } of confirmedForms) {
        formsToDiscard.current.delete(formName)
        // If the user has submitted this form in the meantime, its input is being saved.
        const shouldDiscard = isSaved && !savingForms.current.has(formName)
        if (shouldDiscard) form.discardIfUnchanged(confirmedValues)
      }
    }
  }

  /** Like `confirmDiscardOthers`, but throws an error if the user cancels. */
  function confirmDiscardOthersOrThrow(submittedForm?: string): FinishDiscard {
    const finishDiscard = confirmDiscardOthers(submittedForm)
    if (!finishDiscard) throw new RequestError('Nothing was changed.', 'aborted')
    return finishDiscard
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
    confirmDiscardOthersOrThrow,
    /**
     * Runs `save`, which changes the goal, and then discards the unsaved input in the other forms.
     * If the user wasn't asked about it yet, this asks first, and rejects if they cancel.
     */
    async saveAndDiscardOtherForms<Result>(
      save: () => Promise<Result>,
      { submittedForm, finishDiscard }: SaveOptions = {},
    ): Promise<Result> {
      const finishDiscardOfOthers = finishDiscard ?? confirmDiscardOthersOrThrow(submittedForm)
      if (submittedForm) savingForms.current.add(submittedForm)
      setPendingSaveCount((count) => count + 1)
      let isSaved = false
      try {
        const result = await save()
        isSaved = true
        return result
      } finally {
        finishDiscardOfOthers(isSaved)
        if (submittedForm) savingForms.current.delete(submittedForm)
        setPendingSaveCount((count) => count - 1)
      }
    },
  }
}

/** Holds the forms that have unsaved input, by name. */
function useFormRegistry() {
  const unsavedForms = useRef(new Map<string, UnsavedForm>())
  const [unsavedNames, setUnsavedNames] = useState<readonly string[]>([])
  return {
    unsavedForms,
    hasUnsavedInput: unsavedNames.length > 0,
    /** Call this when a form gets unsaved input. */
    register: useStableCallback((formName: string, form: UnsavedForm) => {
      unsavedForms.current.set(formName, form)
      setUnsavedNames([...unsavedForms.current.keys()])
    }),
    /** Call this when a form has no unsaved input anymore. */
    unregister: useStableCallback((formName: string) => {
      unsavedForms.current.delete(formName)
      setUnsavedNames([...unsavedForms.current.keys()])
    }),
  }
}

/** Registers a form of the goal under this name while it has unsaved input. */
export function useRegisterUnsavedForm<Values extends object>(
  { register, unregister }: UnsavedGoalForms,
  formName: string,
  form: Pick<Form<Values>, 'values' | 'dirty' | 'discard'>,
) {
  const { dirty } = form
  const getValues = useStableCallback(() => form.values)
  const discardIfUnchanged = useStableCallback((values: object) => {
    if (sameJsonContent(form.values, values)) form.discard()
  })
  useEffect(() => {
    if (!dirty) return undefined
    register(formName, { getValues, discardIfUnchanged })
    return () => unregister(formName)
  }, [dirty, formName, register, unregister, getValues, discardIfUnchanged])
}

const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'
