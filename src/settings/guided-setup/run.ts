import { createHttpClient } from '../../lib/http.ts'
import {
  dictionary,
  flag,
  list,
  optional,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { addPersonEntry } from '../profile/people/peopleRequests.ts'
import { toTextOrEmpty, type SetupTarget } from './fields.ts'
import type { getSetupRequestBody } from './source.ts'

const readSuggestion = object({
  /**
   * What is suggested: "field" for form fields, "fact" for an entry in People & Dates, or else the
   * kind of row to add to the form.
   */
  kind: text,
  values: dictionary(text),
  /**
   * Where the suggested text comes from: "proposal" if the assistant has written it. All other
   * values mean that it comes from the user's sources.
   */
  basis: text,
  quote: text,
  source_id: (value: unknown) => toTextOrEmpty(value),
})

export type GuidedSetupSuggestion = Read<typeof readSuggestion>

/**
 * A run of the guided setup, which prepares suggestions for a form. In texts for the user, it is
 * called a review.
 */
const readRun = object({
  id: textId,
  status: text,
  progress: text,
  error: text,
  /** The form's values when the suggestions were requested. */
  context: dictionary(text),
  result: object({
    items: list(readSuggestion),
    source_report: list(object({ status: text, url: text, supplied: flag, note: text })),
    notes: list(text),
    sources: dictionary(text),
  }),
})

export type GuidedSetupRun = Read<typeof readRun>

export const isSetupRunning = ({ status }: GuidedSetupRun) =>
  ['pending', 'collecting', 'working'].includes(status)

const request = createHttpClient({
  base: '/api/guided-setup',
  errorMessageSources: ['message', 'error'],
  fallbackMessage: (status) => `Could not complete this step (${status}).`,
})
const idempotentRequest = createIdempotentClient(request, 'request_id')
const readResponse = object({ run: optional(readRun) })

export async function loadCurrentSetupRun(
  target: SetupTarget,
  companyId: number | null,
  signal: AbortSignal,
): Promise<GuidedSetupRun | null> {
  const query = { target, company_id: companyId || null }
  const { run } = await request('/current', { query, signal, read: readResponse })
  return run
}

export async function startSetupRun(json: ReturnType<typeof getSetupRequestBody>) {
  const { run } = await idempotentRequest.create('', { json, read: readResponse })
  if (!run) throw new Error('The review could not be started. Please try again.')
  return run
}

export const discardSetupRun = (runId: string) => request(path`/${runId}`, { method: 'DELETE' })

export async function requestProductsCsvUrl(
  runId: string,
  rows: readonly object[],
): Promise<string> {
  const response = await request(path`/${runId}/products-csv`, {
    method: 'POST',
    json: { rows },
    read: object({ url: text }),
  })
  if (!response.url) throw new Error('The CSV file could not be prepared. Please try again.')
  return response.url
}

/** Saves a suggested entry in People & Dates. */
export const addSuggestedPersonEntry = (values: Readonly<Record<string, string>>) =>
  addPersonEntry(
    { ...values, recurs_annually: values['recurs_annually'] === '1' },
    'Review this entry in People & Dates before saving.',
  )

/**
 * Returns whether the user has changed a form field since a value for it was suggested. The user's
 * input is then newer than the suggestion.
 */
export const isSuggestionStale = (
  { kind, values }: GuidedSetupSuggestion,
  { context }: GuidedSetupRun,
  form: Readonly<Record<string, unknown>>,
): boolean =>
  kind === 'field' &&
  Object.keys(values).some((name) => toTextOrEmpty(form[name]) !== (context[name] ?? ''))
