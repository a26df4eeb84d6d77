import {
  getResponseErrorText,
  isQuotaErrorResponse,
  type ErrorTextSource,
} from './errorResponses.ts'

/** Error messages for failed requests of a client. Single requests can override them. */
export interface ErrorMessageOptions {
  /**
   * Parts of the response in which to look for an error message, in this order. Defaults to the
   * first error of a field, then `message`, then `error`. With an empty list, the client ignores the
   * service's messages and shows `fallbackMessage`, unless a quota is used up.
   */
  errorMessageSources?: readonly ErrorTextSource[]
  /** The error message if the response doesn't contain one. */
  fallbackMessage: string | ((status: number) => string)
  /** The error message if the service can't be reached or doesn't respond in time. */
  unreachable?: string
  /**
   * The error message if the response can't be read, for example because it is the sign-in page.
   */
  unreadable?: string
  /** Logs each failure to the console with this prefix. */
  logPrefix?: string
}

export const UNREACHABLE_MESSAGE =
  'Quorvin could not be reached. Please check your connection and try again.'
/**
 * Error message after a timeout. It doesn't say that the request failed, because the service may
 * still be processing it.
 */
export const TIMEOUT_MESSAGE =
  'Quorvin is taking too long to respond. Check your connection, or try again in a moment.'
export const SIGNED_OUT_MESSAGE =
  'Your Quorvin session expired. Refresh the page and sign in again.'
export const OTHER_USER_MESSAGE =
  'You’re signed in to a different account in another tab, so nothing was sent. Copy anything you need, then refresh the page.'

/**
 * Returns the error message to show after the service has rejected a request. Some endpoints report
 * a failure with the status 200, so `ok` can be true.
 */
export function chooseErrorMessage(
  options: ErrorMessageOptions,
  response: Response,
  body: unknown,
): string {
  const { status, ok } = response
  const { fallbackMessage } = options
  const message =
    getServiceErrorMessage(options, response, body) ??
    (typeof fallbackMessage === 'string' ? fallbackMessage : fallbackMessage(status))
  return ok ? message : replaceGenericErrorMessage(message, status)
}

/** Returns the service's own message, or null if there is none or the client ignores it. */
function getServiceErrorMessage(
  { errorMessageSources, fallbackMessage }: ErrorMessageOptions,
  { status, ok }: Response,
  body: unknown,
): string | null {
  const message = getResponseErrorText(body, errorMessageSources)
  if (message !== null) return message

  // Always show the message about a used-up quota, because retrying wouldn't help.
  if (isQuotaErrorResponse(status, body)) return getHelpfulMessage(body)

  const ignoresServiceMessages = errorMessageSources?.length === 0
  if (ignoresServiceMessages) return null

  // Messages about missing permissions and rate limits can be in other fields than the feature's
  // own messages.
  if (status === 403 || status === 429) return getHelpfulMessage(body)

  // If the service reports a failure with status 200, a `fallbackMessage` function could only
  // return "HTTP 200", which explains nothing.
  if (ok && typeof fallbackMessage === 'function') return getResponseErrorText(body, ['message'])

  return null
}

/** Returns the message in a response, or null if it wouldn't help the user. */
function getHelpfulMessage(body: unknown): string | null {
  const message = getResponseErrorText(body, ['message', 'error'])
  return message !== null && UNHELPFUL_TEXT.test(message) ? null : message
}

/** Also matches every single word, because it is an error code such as "quota_exceeded". */
const UNHELPFUL_TEXT = /^(\S+|This action is unauthorized\.|Payment Required)$/i

/** Replaces general messages of the service that don't tell the user what to do. */
function replaceGenericErrorMessage(message: string, status: number): string {
  if (SESSION_EXPIRED_TEXT.test(message)) return SIGNED_OUT_MESSAGE
  if (status === 429 && RATE_LIMIT_TEXT.test(message)) return RATE_LIMIT_MESSAGE
  if (!UNAVAILABLE_TEXT.test(message)) return message
  return status === 504 ? TIMEOUT_MESSAGE : getServiceUnavailableMessage(status)
}

const SESSION_EXPIRED_TEXT = /^(Unauthenticated\.|CSRF token mismatch\.|HTTP 4(01|19))$/
const RATE_LIMIT_TEXT = /^Too Many (Attempts|Requests)\.?$|\b429\b/i
const UNAVAILABLE_TEXT = /^(HTTP 50[234]|Service Unavailable|Bad Gateway|Gateway Time-?out)\.?$/i

const RATE_LIMIT_MESSAGE =
  'You’ve sent too many requests in the last minute. Please wait a moment, then try again.'

/**
 * Returns the message for an unavailable service. It suggests waiting, since a release takes a
 * minute or two, and includes the status for investigating other problems.
 */
const getServiceUnavailableMessage = (status: number) =>
  `Quorvin isn’t available right now. It may be updating (HTTP ${status}). Please try again in a minute or two.`

/**
 * Returns the error message for a response that can't be read. Doesn't call a `fallbackMessage`
 * function, because that would put the HTTP status into the message, and here the status is a
 * success such as 200.
 */
export const getUnreadableResponseMessage = ({
  unreadable,
  fallbackMessage,
}: ErrorMessageOptions) =>
  unreadable ?? (typeof fallbackMessage === 'string' ? fallbackMessage : UNREADABLE_MESSAGE)

const UNREADABLE_MESSAGE = 'The response could not be read. Refresh the page and try again.'
