import { useRef, useState } from 'react'
import { useStableCallback } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { RequestError } from '../../lib/http.ts'

/**
 * Remembers the current input of a form. The returned function discards this input, but keeps it if
 * the user has typed more since.
 */
type RememberInputToDiscard = () => () => void

/**
 * Call this when a save has ended. If it was successful, the unsaved input in the other forms is
 * discarded, as the user has agreed before.
 */
export type DiscardOthersIfSaved = (isSaved: boolean) => void

/**
 * The forms of an opened goal that have unsaved input, by name. A change to the goal can make this
 * input outdated, so the user is asked whether to discard it.
 */
export function useUnsavedGoalForms() {
  const unsavedForms = useRef(new Map<string, RememberInputToDiscard>())
  const [unsavedNames, setUnsavedNames] = useState<readonly string[]>([])
  /** Names of the forms that are being saved. Saving something else doesn't discard their input. */
  const savingForms = useRef(new Set<string | null>())
  /**
   * Names of the forms whose input will be discarded once a pending save succeeds. The user has
   * already agreed, so don't ask about these forms again.
   */
  const discardedForms = useRef(new Set<string>())

  return {
    hasUnsavedInput: unsavedNames.length > 0,
    /** Call this when a form gets unsaved input, and with null when it has none anymore. */
    register: useStableCallback(
      (formName: string, rememberInputToDiscard: RememberInputToDiscard | null) => {
        if (rememberInputToDiscard) unsavedForms.current.set(formName, rememberInputToDiscard)
        else unsavedForms.current.delete(formName)
        setUnsavedNames([...unsavedForms.current.keys()])
      },
    ),
    /**
     * Asks whether to discard the unsaved input in all forms except `submittedForm`, and throws an
     * error if the user cancels. Pass null if no form is submitted.
     */
    confirmDiscardOthers(submittedForm: string | null): DiscardOthersIfSaved {
      const otherForms = [...unsavedForms.current].filter(
        ([formName]) =>
          formName !== submittedForm &&
          !savingForms.current.has(formName) &&
          !discardedForms.current.has(formName),
      )
      if (otherForms.length > 0 && !confirmAction(DISCARD_OTHERS))
        throw new RequestError('Nothing was changed.', 'aborted')
      const discards = otherForms.map(
        ([formName, rememberInputToDiscard]) => [formName, rememberInputToDiscard()] as const,
      )
      for (const [formName] of discards) discardedForms.current.add(formName)
      return (isSaved) => {
        for (const [formName, discard] of discards) {
          discardedForms.current.delete(formName)
          if (isSaved && !savingForms.current.has(formName)) discard()
        }
      }
    },
    /** Call the returned function when the save has ended. */
    startSaving(formName: string | null): () => void {
      savingForms.current.add(formName)
      return () => savingForms.current.delete(formName)
    },
  }
}

const DISCARD_OTHERS = 'Save this change and discard the other unsaved edits on this goal?'
