import { getResponseErrorsByField, isQuotaErrorResponse } from './errorResponses.ts'

/**
 * Why a request failed:
 * - `http`: the service responded with an error status.
 * - `refused`: the status was fine, but the response says that the request failed.
 * - `network`: there was no connection.
 * - `timeout`: there was no response in time.
 * - `aborted`: the caller canceled the request.
 * - `json`: the response can't be read.
 * - `otherUser`: a different user has signed in, so the request wasn't sent.
 */
export type FailureKind =
  | 'http'
  | 'refused'
  | 'network'
  | 'timeout'
  | 'aborted'
  | 'json'
  | 'otherUser'

export class RequestError extends Error {
  override name = 'RequestError'

  constructor(
    message: string,
    readonly kind: FailureKind,
    readonly status = 0,
    readonly body: unknown = null,
  ) {
    super(message)
  }
}

/**
 * Whether a request failed because the session has expired, or because another one has started in
 * the same browser.
 */
export const isSignedOutError = (failure: unknown) =>
  failure instanceof RequestError && [401, 419].includes(failure.status)

/** Whether a request failed because the record doesn't exist, or no longer does. */
export const isNotFoundError = (failure: unknown) =>
  failure instanceof RequestError && failure.kind === 'http' && failure.status === 404

/**
 * Whether a request failed because too many were sent within a minute. The service hasn't processed
 * it.
 */
export const isRateLimitError = (failure: unknown) =>
  failure instanceof RequestError && failure.status === 429 && !isQuotaExceededError(failure)

/**
 * Whether a request failed because a quota is used up, such as that of the account's plan. Retrying
 * doesn't help, so show the service's message, which says what the user can do.
 */
export const isQuotaExceededError = (failure: unknown): failure is RequestError =>
  failure instanceof RequestError && isQuotaErrorResponse(failure.status, failure.body)

/** Whether a request failed without any response from the service. */
export const isNoResponseError = (failure: unknown) =>
  failure instanceof RequestError && ['network', 'timeout'].includes(failure.kind)

/**
 * Whether a request failed because the connection was lost or the service is restarting. Retrying
 * soon may help.
 */
export const isServiceUnavailableError = (failure: unknown) =>
  isNoResponseError(failure) ||
  (failure instanceof RequestError && [502, 503, 504].includes(failure.status))

/** Whether a write failed because someone else has changed the record in the meantime. */
export const isConflictError = (failure: unknown) =>
  failure instanceof RequestError && failure.status === 409

/**
 * Returns the same error with another message for the user. Its status and other details are kept.
 */
export function replaceErrorMessage(failure: unknown, message: string): Error {
  if (!(failure instanceof RequestError)) return new Error(message, { cause: failure })
  const { kind, status, body } = failure
  return new RequestError(message, kind, status, body)
}

/**
 * Returns the service's error message for each field of a form:
 * `{ email: 'This address is taken.' }`.
 */
export function getFieldErrorMessages(failure: unknown): Record<string, string> {
  const errors = getResponseErrorsByField(failure instanceof RequestError ? failure.body : null)
  const texts = Object.entries(errors).map(([name, found]) => [name, [found].flat().join(' ')])
  return Object.fromEntries(texts) as Record<string, string>
}
