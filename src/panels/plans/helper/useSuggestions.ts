import { useEffect, useState } from 'react'
import { useAction, useStableCallback } from '../../../kit/data/index.ts'
import {
  askForSuggestion,
  type HelpedField,
  type HelperContext,
  type Suggestion,
} from './suggestions.ts'

export interface HelpedForm {
  field: HelpedField
  value: string
  context: HelperContext
  /** Both are only set for a plan that already exists. */
  planId?: number
  rowVersion?: number
}

/** A suggestion, and the values of the form that it was made for. */
interface Made {
  form: string
  prompt: Suggestion
  draft: Suggestion | null
}

/** Suggestions for a long text. They can't be used after the form has changed. */
export function useSuggestions({ field, value, context, planId, rowVersion }: HelpedForm) {
  const [made, setMade] = useState<Made | null>(null)
  const [work] = useState(() => new AbortController())
  const action = useAction()
  const form = JSON.stringify([field, value, context, planId])
  const formNow = useStableCallback(() => form)
  useEffect(() => () => work.abort(), [work])
  const isStale = made !== null && made.form !== form

  const ask = (kind: 'prompt' | 'draft', request: string) =>
    action.run(kind, async () => {
      const found = await askForSuggestion(
        { field, action: kind, request, context, plan_id: planId, row_version: rowVersion },
        work.signal,
      )
      if (formNow() !== form)
        throw new Error(
          'The plan fields changed while Quorvin was working. Generate a fresh suggestion using your latest changes.',
        )
      if (kind === 'prompt') setMade({ form, prompt: found, draft: null })
      else setMade((known) => known && { ...known, draft: found })
    })

  return {
    action,
    prompt: made?.prompt ?? null,
    draft: made?.draft ?? null,
    isStale,
    suggest: (idea: string) => ask('prompt', idea),
    writeDraft: () => made && !isStale && ask('draft', made.prompt.text),
    /** A draft no longer fits after its prompt has changed, so it's removed. */
    changePrompt: (text: string) =>
      setMade((known) => known && { ...known, prompt: { ...known.prompt, text }, draft: null }),
    changeDraft: (text: string) =>
      setMade((known) => (known?.draft ? { ...known, draft: { ...known.draft, text } } : known)),
    clear() {
      setMade(null)
      action.clearError()
    },
  }
}
