import { RequestError } from '../../../lib/http.ts'
import { plansRequest } from '../plans.ts'

/** The fields for which the assistant can suggest a text. */
export type HelpedField = 'content' | 'instructions'

/** Values of the plan's form that the assistant takes into account when it suggests a text. */
export interface HelperContext {
  name: string
  plan_type: string
  start_date: string | null
  end_date: string | null
  instructions: string
  content: string
}

export interface Suggestion {
  text: string
  /** Questions about details of the suggested text that the user should confirm. */
  questions: string[]
  notes: string[]
}

export interface SuggestionRequest {
  field: HelpedField
  /**
   * What the assistant should write. "prompt": a clear request, based on the user's short
   * description. "draft": the text of the plan, based on such a request.
   */
  action: 'prompt' | 'draft'
  request: string
  context: HelperContext
  plan_id?: number | undefined
  row_version?: number | undefined
}

const MIN_LENGTH = 5
export const MAX_LENGTH = 20_000
const MAX_PLAN_LENGTH = 40_000
const TIMEOUT_MS = 90_000

export const isRequestLongEnough = (request: string): boolean => request.trim().length >= MIN_LENGTH

/**
 * Requests a suggested text for a plan. Throws an error unless the response contains
 * `saved: false`, because the service must not save the suggestion.
 */
export async function requestPlanTextSuggestion(
  suggestionRequest: SuggestionRequest,
  signal: AbortSignal,
): Promise<Suggestion> {
  const { request, context } = suggestionRequest
  if (!isRequestLongEnough(request))
    throw new Error('Tell Quorvin a little more about what you want.')
  const isTooLong =
    request.length > MAX_LENGTH ||
    context.instructions.length > MAX_LENGTH ||
    context.content.length > MAX_PLAN_LENGTH
  if (isTooLong)
    throw new Error(
      'This plan is too long for the small field helper. Continue editing here or ask Quorvin in chat.',
    )
  const { text, questions, notes, saved } = await sendSuggestionRequest(suggestionRequest, signal)
  if (
    typeof text !== 'string' ||
    !isStringList(questions) ||
    !isStringList(notes) ||
    saved !== false
  )
    throw new Error('The suggestion was incomplete. Your fields are unchanged.')
  return { text, questions, notes }
}

async function sendSuggestionRequest(json: SuggestionRequest, signal: AbortSignal) {
  try {
    return await plansRequest('/api/plans/prompt-helper', {
      method: 'POST',
      json,
      signal,
      timeoutMs: TIMEOUT_MS,
      unreachable: 'Could not prepare a suggestion. Your fields are unchanged.',
    })
  } catch (failure) {
    if (!(failure instanceof RequestError) || failure.kind !== 'timeout') throw failure
    throw new Error(
      'The suggestion took too long. Your fields are unchanged. Try again or continue manually.',
      { cause: failure },
    )
  }
}

const isStringList = (value: unknown): value is string[] =>
  Array.isArray(value) && value.every((entry) => typeof entry === 'string')
