/**
 * The part of a response in which to look for an error message. `firstFieldError` is the first
 * message in `errors`, and `allFieldErrors` is all of them in one line. The others are names of
 * fields: `response` is the field `response`, not the whole response.
 */
export type ErrorTextSource =
  | 'firstFieldError'
  | 'allFieldErrors'
  | 'message'
  | 'error'
  | 'response'

const DEFAULT_SOURCES: readonly ErrorTextSource[] = ['firstFieldError', 'message', 'error']

/** Returns the error message in a response, or null if there is none. */
export function getResponseErrorText(
  body: unknown,
  sources: readonly ErrorTextSource[] = DEFAULT_SOURCES,
): string | null {
  if (typeof body !== 'object' || body === null) return null
  for (const source of sources) {
    const texts =
      source === 'firstFieldError' || source === 'allFieldErrors'
        ? Object.values(getResponseErrorsByField(body)).flat()
        : [(body as Record<string, unknown>)[source]]
    const messages = texts.filter((text) => typeof text === 'string' && text.trim() !== '')
    if (messages.length > 0)
      return String(source === 'allFieldErrors' ? messages.join(' ') : messages[0])
  }
  return null
}

/**
 * Returns the field `errors` of a response, which maps each field to a message or a list of them.
 */
export function getResponseErrorsByField(body: unknown): object {
  const errors: unknown = (body as { errors?: unknown } | null)?.errors
  return typeof errors === 'object' && errors !== null ? errors : {}
}

/** Words in messages about a quota that is used up for hours, days or months. */
const QUOTA_WORDS =
  /\b(plan|upgrade|quota|credits?|today|tomorrow|daily|monthly|(hour|day|week|month)s?)\b/i
/** Words in messages about too many requests within a minute. */
const RATE_LIMIT_WORDS = /\b(minute|seconds?|moment)\b/i

/** Whether the service has rejected a request because a quota is used up. */
export function isQuotaErrorResponse(status: number, body: unknown): boolean {
  if (status === 402) return true
  // The status 429 can mean either limit, so the message has to tell them apart.
  if (status !== 429) return false
  const message = getResponseErrorText(body) ?? ''
  return QUOTA_WORDS.test(message) && !RATE_LIMIT_WORDS.test(message)
}
