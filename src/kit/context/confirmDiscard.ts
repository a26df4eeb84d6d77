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
  const hiddenInputs = formInputs.filter((input) => input.hiddenFormsOf())
  const removedKeepers = hiddenInputs.map((input) => input.hiddenFormsOf())
  /** Whether the input can be restored later, because what keeps it isn't removed with the form. */
  const isKept = (input: UnsavedInput) =>
    input.keptBy() !== undefined && !removedKeepers.includes(input.keptBy())
  const lostInputs = formInputs.filter((input) => input.getStatus() === 'unsaved' && !isKept(input))
  if (!confirmDiscard(lostInputs, question)) return false
  // When a displayed form is removed, its input becomes part of `hiddenInputs`. The user has just
  // agreed to discard it, so discard it there, too.
  for (const input of [...lostInputs, ...hiddenInputs]) input.discard()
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
