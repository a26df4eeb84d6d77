import { useRef, type FormEvent } from 'react'
import { useQuickAddForm } from '../../../kit/data/index.ts'
import { useRegisterUnsavedForm } from '../unsavedFormRegistry.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import type { DiscardAfterSave } from '../useUnsavedGoalForms.ts'

const FORM_NAME = 'step'

/**
 * Form that adds steps to a goal. Users can submit several steps in a row without waiting for the
 * responses.
 */
export function useNewStepForm({ sendAction, unsavedForms }: OpenGoal) {
  /**
   * For each submitted step that hasn't been sent yet, the function that discards the unsaved input
   * in the other forms of the goal once the step is saved.
   */
  const discardsOfQueuedSteps = useRef<DiscardAfterSave[]>([])
  const form = useQuickAddForm({ title: '' }, 'title', ({ title }) => {
    // A submit also resends steps that have failed before. There is no function left for the last
    // ones, and they discard nothing.
    const discardAfterSave = discardsOfQueuedSteps.current.shift() ?? (() => {})
    return sendAction('add_step', { title }, { submittedForm: FORM_NAME, discardAfterSave })
  })
  useRegisterUnsavedForm(unsavedForms, FORM_NAME, form)
  return {
    ...form,
    async submit(event?: FormEvent) {
      event?.preventDefault()
      // Ask on submit, not when the step is sent, which may be later.
      const discardAfterSave = unsavedForms.confirmDiscardOthers(FORM_NAME)
      if (!discardAfterSave) return false
      discardsOfQueuedSteps.current.push(discardAfterSave)
      return form.submit(event)
    },
  }
}
