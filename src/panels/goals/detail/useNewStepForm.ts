import { useRef, type FormEvent } from 'react'
import { useQuickAddForm } from '../../../kit/data/index.ts'
import type { OpenGoal } from '../useOpenedGoal.ts'
import { useRegisterUnsavedForm, type FinishDiscard } from '../useUnsavedGoalForms.ts'

const FORM_NAME = 'step'

/**
 * Form that adds steps to a goal. Users can submit several steps in a row without waiting for the
 * responses. If other forms of the goal have unsaved input, the user is asked on submit whether to
 * discard it, not when the queued request is sent.
 */
export function useNewStepForm({ sendAction, unsavedForms }: OpenGoal) {
  /**
   * Each submit adds an entry for the input that the user has agreed to discard. Each step that is
   * sent removes the first one.
   */
  const pendingDiscards = useRef<FinishDiscard[]>([])
  const form = useQuickAddForm({ title: '' }, 'title', ({ title }) => {
    // A submit also resends steps that have failed before, so there can be more steps than entries.
    // The remaining steps discard nothing.
    const finishDiscard = pendingDiscards.current.shift() ?? (() => {})
    return sendAction('add_step', { title }, { submittedForm: FORM_NAME, finishDiscard })
  })
  useRegisterUnsavedForm(unsavedForms, FORM_NAME, form)
  return {
    ...form,
    async submit(event?: FormEvent) {
      event?.preventDefault()
      const finishDiscard = unsavedForms.confirmDiscardOthers(FORM_NAME)
      // The user wants to keep the input in the other forms.
      if (!finishDiscard) return false
      pendingDiscards.current.push(finishDiscard)
      return form.submit(event)
    },
  }
}
