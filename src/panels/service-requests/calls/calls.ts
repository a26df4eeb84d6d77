import type { Tone } from '../../../kit/ui/index.ts'
import { createHttpClient } from '../../../lib/http.ts'
import { id, list, optional, number, object, text, type Read } from '../../../lib/read.ts'
import { normalizeForSearch, formatCountWithNoun } from '../../../lib/text.ts'
import { path, getSafeRecordingUrl } from '../../../lib/urls.ts'
import { idempotentRequest, type RequestFilters } from '../requests.ts'

/** A call from an unknown caller who didn't make a request. */
export const readCall = object({
  id,
  caller_number: text,
  caller_number_display: text,
  caller_name: text,
  caller_email: text,
  disposition: text,
  /** Time since the call, such as "5h ago". */
  time_ago: text,
  duration_seconds: optional(number),
  ended_reason: text,
  summary: text,
  transcript: text,
  /** Link to the recording. It expires after some time. */
  recording_url: getSafeRecordingUrl,
  vapi_call_id: text,
  created_at: text,
  priority: text,
})

export type UnknownCall = Read<typeof readCall>

const DISPOSITIONS: Partial<Record<string, { label: string; tone: Tone }>> = {
  robocall: { label: 'Robocall', tone: 'error' },
  no_interaction: { label: 'No interaction', tone: 'warning' },
}

export const getCallOutcomeBadge = ({ disposition }: UnknownCall) =>
  DISPOSITIONS[disposition] ?? { label: 'Unknown', tone: 'neutral' as const }

export const getCallerNumber = (
  { caller_number, caller_number_display }: UnknownCall,
  fallback = 'Unknown',
): string => caller_number_display || caller_number || fallback

/** Returns a text such as "5h ago · 12s duration · Caller hung up". */
export const describeCall = ({ time_ago, duration_seconds, ended_reason }: UnknownCall): string =>
  [time_ago, duration_seconds !== null && `${duration_seconds}s duration`, ended_reason]
    .filter(Boolean)
    .join(' · ')

/** Explains why a call has no transcript, summary or recording. */
export function explainMissingCallContent({ duration_seconds: seconds }: UnknownCall): string {
  if (seconds === null) return ''
  return seconds < 5
    ? `The caller hung up after ${formatCountWithNoun(seconds, 'second')} — likely a wrong number, robocall, or accidental dial.`
    : `Vapi did not capture audio for this ${seconds}s call.`
}

export function callerMatchesSearch(
  { caller_name, caller_email, caller_number }: UnknownCall,
  search: string,
): boolean {
  const searchText = normalizeForSearch(search.trim())
  const texts = [caller_name, caller_email, caller_number]
  if (texts.some((text) => normalizeForSearch(text).includes(searchText))) return true
  // Also find phone numbers that are written with other punctuation.
  const digits = removePhonePunctuation(searchText)
  return /^\d+$/.test(digits) && removePhonePunctuation(caller_number).includes(digits)
}

const removePhonePunctuation = (phoneNumber: string) => phoneNumber.replaceAll(/[\s+().\-/]/g, '')

const SORT_FIELDS: Record<RequestFilters['sort'], keyof UnknownCall> = {
  date: 'created_at',
  name: 'caller_name',
  phone: 'caller_number',
  email: 'caller_email',
  type: 'disposition',
  priority: 'priority',
}

const compare = new Intl.Collator(undefined, { numeric: true, sensitivity: 'base' }).compare

/**
 * Sorts the calls as selected. Calls with equal values are sorted by date, newest first, even in
 * ascending order.
 */
export function sortCalls(
  calls: readonly UnknownCall[],
  { sort, direction }: Pick<RequestFilters, 'sort' | 'direction'>,
): UnknownCall[] {
  const field = SORT_FIELDS[sort]
  const getSortText = (call: UnknownCall) => String(call[field] ?? '')
  const compareNewestFirst = (one: UnknownCall, other: UnknownCall) => {
    const [first, second] = [one.created_at, other.created_at]
    return first === second ? other.id - one.id : first < second ? 1 : -1
  }
  return calls.toSorted((one, other) => {
    const order = compare(getSortText(one), getSortText(other))
    return (direction === 'asc' ? order : -order) || compareNewestFirst(one, other)
  })
}

/** Splits a name into first and last name: "Mary Ann Smith" becomes "Mary" and "Ann Smith". */
export function splitFirstAndLastName(name: string) {
  const [first = '', ...others] = name.trim().split(' ')
  return { first_name: first || 'Unknown', last_name: others.join(' ') }
}

const request = createHttpClient({
  base: '/api/phone/unknown-callers',
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'This change could not be saved.',
  logPrefix: '[ServiceRequests] Unknown callers error:',
})

export async function loadCallsFromUnknownCallers(signal: AbortSignal): Promise<UnknownCall[]> {
  const { calls } = await request('', {
    signal,
    errorMessageSources: [],
    fallbackMessage: 'Could not load unknown callers.',
    read: object({ calls: list(readCall) }),
  })
  return calls
}

export const dismissUnknownCaller = (callId: number) =>
  request(path`/${callId}`, { method: 'DELETE' })

/** Unlike `request`, `idempotentRequest` has no base URL, so it needs the full path. */
export const addCallerAsContact = (callId: number, name: string) =>
  idempotentRequest.create(path`/api/phone/unknown-callers/${callId}/promote`, {
    json: splitFirstAndLastName(name),
  })

/** Returns a new link to the recording of a call, because links expire after some time. */
export async function refreshRecordingUrl(callId: number): Promise<string> {
  const { recording_url } = await request('', {
    query: { recording_id: callId },
    fallbackMessage: 'The recording could not be refreshed.',
    read: object({ recording_url: getSafeRecordingUrl }),
  })
  if (!recording_url) throw new Error('No recording is currently available for this call.')
  return recording_url
}
