import { useRef, type FormEvent } from 'react'
import { useQuickAddForm } from '../../../kit/data/index.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { useRegisterUnsavedForm, type ConfirmedDiscard } from '../useUnsavedGoalForms.ts'

const FORM_NAME = 'step'

/**
 * Form that adds steps to a goal. Users can submit several steps in a row without waiting for the
 * responses. If other forms of the goal have unsaved input, the user is asked on submit whether to
 * discard it, not when the queued request is sent.
 */
export function useNewStepForm({ sendAction, unsavedForms }: OpenGoal) {
  /**
   * What the user has agreed to discard, with one entry for each submit. Each step that is sent
   * takes the first entry. For example, submitting steps A and B leads to [discard of A, discard of
   * B], and sending A takes the first.
   */
  const discardsOfPendingSubmits = useRef<ConfirmedDiscard[]>([])
  const form = useQuickAddForm({ title: '' }, 'title', ({ title }) => {
    // A submit also resends steps that have failed before, so there can be more steps than entries.
    // The remaining steps discard nothing.
    const confirmedDiscard = discardsOfPendingSubmits.current.shift() ?? (() => {})
    return sendAction('add_step', { title }, { submittedForm: FORM_NAME, confirmedDiscard })
  })
  useRegisterUnsavedForm(unsavedForms, FORM_NAME, form)
  return {
    ...form,
    async submit(event?: FormEvent) {
      event?.preventDefault()
      try {
        const confirmedDiscard = unsavedForms.confirmDiscardOthersOrThrow(FORM_NAME)
        discardsOfPendingSubmits.current.push(confirmedDiscard)
      } catch {
        // The user wants to keep the input in the other forms.
        return false
      }
      return form.submit(event)
    },
  }
}
