import { useRef, type FormEvent } from 'react'
import { useQuickAddForm } from '../../../kit/data/index.ts'
import { useRegisterUnsavedForm } from '../unsavedFormRegistry.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import type { InputToDiscard } from '../useUnsavedGoalForms.ts'

const FORM_NAME = 'step'

/**
 * Form that adds steps to a goal. Users can submit several steps in a row without waiting for the
 * responses. The steps are then sent one by one, in the same order.
 */
export function useNewStepForm({ sendConfirmedAction, unsavedForms }: OpenGoal) {
  /**
   * For each submitted step that hasn't been sent yet, the input in other forms that it discards.
   * The user was asked about it on submit, not when the step is sent.
   */
  const inputToDiscardByStep = useRef<InputToDiscard[][]>([])
  const form = useQuickAddForm({ title: '' }, 'title', ({ title }) => {
    // A submit also sends steps again that have failed before. There can be more steps than
    // submits, and the last ones then discard nothing.
    const inputToDiscard = inputToDiscardByStep.current.shift() ?? []
    return unsavedForms.saveAndDiscard(() => sendConfirmedAction('add_step', { title }), {
      submittedForm: FORM_NAME,
      inputToDiscard,
    })
  })
  useRegisterUnsavedForm(unsavedForms, FORM_NAME, form)
  return {
    ...form,
    async submit(event?: FormEvent) {
      event?.preventDefault()
      const inputToDiscard = unsavedForms.confirmDiscardOthers(FORM_NAME)
      if (!inputToDiscard) return false
      inputToDiscardByStep.current.push(inputToDiscard)
      return form.submit(event)
    },
  }
}
