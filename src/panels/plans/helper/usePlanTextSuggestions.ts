import { useEffect, useState } from 'react'
import { useActionRunner, useStableCallback } from '../../../kit/data/index.ts'
import {
  requestPlanTextSuggestion,
  type HelpedField,
  type HelperContext,
  type Suggestion,
} from './suggestions.ts'

export interface HelpedForm {
  field: HelpedField
  value: string
  context: HelperContext
  /** Id and version of the plan. Only set if the plan already exists. */
  planId?: number
  rowVersion?: number
}

/**
 * The suggested prompt for a text of a plan, the draft that was written from it, and the form
 * values on which both are based.
 */
interface FormSuggestion {
  formSnapshot: string
  prompt: Suggestion
  draft: Suggestion | null
}

export type PlanTextSuggestions = ReturnType<typeof usePlanTextSuggestions>

/**
 * Requests suggestions for a long text of a plan, in two steps: `suggestPrompt` turns the user's
 * idea into a clear `prompt`, and `writeDraft` turns this prompt into a `draft` of the text. A
 * suggestion can no longer be used after the plan's form has changed.
 */
export function usePlanTextSuggestions({ field, value, context, planId, rowVersion }: HelpedForm) {
  const [suggestion, setSuggestion] = useState<FormSuggestion | null>(null)
  const [abortController] = useState(() => new AbortController())
  const action = useActionRunner()
  const formSnapshot = JSON.stringify([field, value, context, planId])
  const getLatestFormSnapshot = useStableCallback(() => formSnapshot)
  useEffect(() => () => abortController.abort(), [abortController])
  const isStale = suggestion !== null && suggestion.formSnapshot !== formSnapshot

  const requestSuggestion = (kind: 'prompt' | 'draft', request: string) =>
    action.run(kind, async () => {
      const newSuggestion = await requestPlanTextSuggestion(
        { field, action: kind, request, context, plan_id: planId, row_version: rowVersion },
        abortController.signal,
      )
      // `formSnapshot` is still the one from when the request was sent.
      if (getLatestFormSnapshot() !== formSnapshot)
        throw new Error(
          'The plan fields changed while Quorvin was working. Generate a fresh suggestion using your latest changes.',
        )
      if (kind === 'prompt') setSuggestion({ formSnapshot, prompt: newSuggestion, draft: null })
      else setSuggestion((current) => current && { ...current, draft: newSuggestion })
    })

  return {
    action,
    prompt: suggestion?.prompt ?? null,
    draft: suggestion?.draft ?? null,
    isStale,
    suggestPrompt: (idea: string) => requestSuggestion('prompt', idea),
    writeDraft: () => suggestion && !isStale && requestSuggestion('draft', suggestion.prompt.text),
    /** Changes the text of the prompt, and removes the draft that was based on the old one. */
    changePrompt: (text: string) =>
      setSuggestion(
        (current) => current && { ...current, prompt: { ...current.prompt, text }, draft: null },
      ),
    changeDraft: (text: string) =>
      setSuggestion((current) =>
        current?.draft ? { ...current, draft: { ...current.draft, text } } : current,
      ),
    clear() {
      setSuggestion(null)
      action.clearError()
    },
  }
}
