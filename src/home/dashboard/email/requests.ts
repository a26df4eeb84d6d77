import { createHttpClient, RequestError } from '../../../lib/http.ts'
import { text } from '../../../lib/read.ts'
import { readActivity, type EmailItem } from './records.ts'

const request = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'The server could not refresh email activity. Please try again.',
  unreachable: 'Could not refresh. Showing the last loaded activity.',
})

const TIMEOUT_MS = 15_000
const TIMED_OUT = 'The refresh took too long. Showing the last loaded activity; I’ll try again.'
const SIGNED_OUT = 'Your session has expired. Sign in again to refresh email activity.'

const NO_ACTIVITY =
  'The server did not return email activity. Please sign in again; if this continues, contact support.'

const ERROR_MESSAGES: Readonly<Record<number, string>> = {
  401: SIGNED_OUT,
  404: 'Email activity is unavailable on the server. Please contact support; reconnecting your inbox will not fix this.',
  419: SIGNED_OUT,
  429: 'Too many refresh requests. Please wait a minute and try again.',
}

export async function loadEmailActivity(signal: AbortSignal) {
  const response = await request('/api/dashboard/email-activity', {
    signal,
    timeoutMs: TIMEOUT_MS,
    cache: 'no-store',
    unreadable: NO_ACTIVITY,
  }).catch((failure: RequestError) => {
    const message = failure.kind === 'timeout' ? TIMED_OUT : ERROR_MESSAGES[failure.status]
    throw message ? createRefusedRequestError(message) : failure
  })
  const hasActivity = Array.isArray(response['items']) && Array.isArray(response['accounts'])
  if (!hasActivity) throw createRefusedRequestError(NO_ACTIVITY)
  return readActivity(response)
}

/** Marks an email as reviewed, or returns it to the attention list if it was. */
export async function toggleReviewed({ id, reviewed }: EmailItem) {
  const fallback = 'Could not save the review. Refresh and try again.'
  const response = await request('/api/dashboard/email-activity/review', {
    method: 'PUT',
    json: { id, reviewed: !reviewed },
    timeoutMs: TIMEOUT_MS,
    fallbackMessage: fallback,
    unreachable: 'Could not confirm the review was saved. Refresh to check its status.',
  })
  if (!Array.isArray(response['items']))
    throw createRefusedRequestError(text(response['error']) || fallback)
  return response
}

const createRefusedRequestError = (message: string) => new RequestError(message, 'refused')
