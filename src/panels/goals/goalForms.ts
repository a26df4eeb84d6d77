import { useEffect, useRef, type FormEvent } from 'react'
import {
  useForm,
  useQuickAddForm,
  useStableCallback,
  type Checks,
  type Form,
} from '../../kit/data/index.ts'
import { sameJsonContent } from '../../lib/sameJsonContent.ts'
import type { OpenGoal } from './useOpenedGoal.ts'
import type { DiscardOthersIfSaved } from './useUnsavedGoalForms.ts'

/** Form for a part of an opened goal. `formName` identifies it among the forms of the goal. */
export function useGoalForm<Values extends object>(
  openedGoal: OpenGoal,
  formName: string,
  initialValues: Values,
  save: (values: Values) => unknown,
  options: { createsRecord?: boolean; checks?: Checks<Values>; onSaved?: () => void } = {},
) {
  const form = useForm(
    initialValues,
    async (values) => {
      await save(values)
      // A form that creates a record is reset afterwards, for the next one.
      return options.createsRecord ? initialValues : values
    },
    options,
  )
  useRegisterUnsavedForm(openedGoal, formName, form)
  return form
}

/**
 * Form that adds steps to a goal. Users can submit several steps in a row without waiting for the
 * responses. If other forms of the goal have unsaved input, the user is asked on submit whether to
 * discard it, not when the queued request is sent.
 */
export function useNewStepForm(openedGoal: OpenGoal) {
  const { sendAction, unsavedForms } = openedGoal
  /**
   * What the user has agreed to discard, in the order of the submits. Each step that is sent uses
   * the first entry.
   */
  const confirmedDiscardQueue = useRef<DiscardOthersIfSaved[]>([])
  const form = useQuickAddForm({ title: '' }, 'title', ({ title }) => {
    // A submit can also send steps again that have failed before. Don't ask again for these.
    const discardOthersIfSaved = confirmedDiscardQueue.current.shift() ?? (() => {})
    return sendAction('add_step', { title }, 'step', discardOthersIfSaved)
  })
  useRegisterUnsavedForm(openedGoal, 'step', form)
  return {
    ...form,
    async submit(event?: FormEvent) {
      event?.preventDefault()
      try {
        confirmedDiscardQueue.current.push(unsavedForms.confirmDiscardOthers('step'))
      } catch {
        // This throws an error if the user wants to keep the input in the other forms.
        return false
      }
      return form.submit(event)
    },
  }
}

/**
 * Registers a form of the goal while it has unsaved input. Before another part of the goal is
 * saved, the user is asked whether to discard this input.
 */
function useRegisterUnsavedForm<Values extends object>(
  { unsavedForms }: OpenGoal,
  formName: string,
  form: Pick<Form<Values>, 'values' | 'dirty' | 'discard'>,
) {
  const { dirty } = form
  const { register } = unsavedForms
  // The input is discarded later, after another part of the goal was saved. Keep it if the user has
  // typed more since then.
  const discardIfUnchanged = useStableCallback((rememberedValues: Values) => {
    if (sameJsonContent(form.values, rememberedValues)) form.discard()
  })
  const rememberInputToDiscard = useStableCallback(() => {
    const rememberedValues = form.values
    return () => discardIfUnchanged(rememberedValues)
  })
  useEffect(() => {
    if (!dirty) return undefined
    register(formName, rememberInputToDiscard)
    return () => register(formName, null)
  }, [dirty, formName, register, rememberInputToDiscard])
}
