import { useRef, type FormEvent } from 'react'
import { useQuickAddForm } from '../../../kit/data/index.ts'
import { useRegisterUnsavedForm } from '../unsavedFormRegistry.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import type { ConfirmedSave } from '../useUnsavedGoalForms.ts'

const FORM_NAME = 'step'

/**
 * Form that adds steps to a goal. Users can submit several steps in a row without waiting for the
 * responses. The steps are then sent one by one, in the same order.
 */
export function useNewStepForm({ sendConfirmedAction, unsavedForms }: OpenGoal) {
  /** The submits whose step hasn't been sent yet. The user has confirmed them on submit. */
  const waitingSaves = useRef<ConfirmedSave[]>([])
  const form = useQuickAddForm({ title: '' }, 'title', ({ title }) => {
    // A submit also sends steps again that have failed before. There can be more steps than
    // submits, and the last ones then discard nothing.
    const confirmedSave = waitingSaves.current.shift() ?? {
      submittedForm: FORM_NAME,
      inputToDiscard: [],
    }
    return unsavedForms.runConfirmedSave(confirmedSave, () =>
      sendConfirmedAction('add_step', { title }),
    )
  })
  useRegisterUnsavedForm(unsavedForms, FORM_NAME, form)
  return {
    ...form,
    async submit(event?: FormEvent) {
      event?.preventDefault()
      const confirmedSave = unsavedForms.confirmSave(FORM_NAME)
      if (!confirmedSave) return false
      waitingSaves.current.push(confirmedSave)
      return form.submit(event)
    },
  }
}
