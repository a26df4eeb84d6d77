import { confirmAction } from '../page/browserDialogs.ts'
import type { UnsavedInput } from './unsavedInput.ts'

/**
 * Call this before removing the forms with these inputs. Asks whether to discard what would be lost,
 * and discards it if the user agrees. Returns whether the forms can be removed.
 */
export function confirmRemovingForms(
  formInputs: readonly UnsavedInput[],
  question?: string,
): boolean {
  // Input that a `useKeptForms` object keeps is only lost if that object is removed, too.
  const removedKeptForms = formInputs.map((input) => input.keptForms())
  const lostInputs = formInputs.filter((input) => input.isLostWithForm(removedKeptForms))
  if (!confirmDiscard(lostInputs, question)) return false
  // A `useKeptForms` object will report the input of its displayed forms once they are removed, so
  // discard that, too.
  const removedInputs = formInputs.filter(
    (input) => input.keptForms() || lostInputs.includes(input),
  )
  removedInputs.forEach((input) => input.discard())
  return true
}

/**
 * Asks whether to discard all input that would be lost. Shows only one question: that of the last
 * form that has its own, or else `question`.
 */
export function confirmDiscard(
  lostInputs: readonly UnsavedInput[],
  question = 'Discard unsaved changes?',
): boolean {
  if (lostInputs.length === 0) return true
  const ownQuestion = lostInputs.map((input) => input.question()).findLast(Boolean)
  return confirmAction(ownQuestion ?? question)
}
