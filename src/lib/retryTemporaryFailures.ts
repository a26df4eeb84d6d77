import { isServiceUnavailableError, isNoResponseError, isRateLimitError } from './http.ts'
import { pause } from './pause.ts'

const RETRY_INTERVAL_MS = 10_000
const MAX_MS = 60_000
const MAX_FILES_MS = 5 * 60_000
const MAX_OUTAGE_MS = 30 * 60_000

/** Whether a request failed because of the connection or the rate limit, not its content. */
export const isTemporaryFailure = (failure: unknown) =>
  isServiceUnavailableError(failure) || isRateLimitError(failure)

/**
 * Calls `attempt` again for up to a minute if the connection is lost or the rate limit is reached.
 * `isRetryable` can select other failures to retry.
 */
export async function retryTemporaryFailures<Answer>(
  attempt: () => Promise<Answer>,
  signal?: AbortSignal,
  isRetryable: (failure: unknown) => boolean = isTemporaryFailure,
  maxMs = MAX_MS,
  /** Time limit for retries while the service doesn't respond at all, in milliseconds. */
  maxOutageMs = maxMs,
): Promise<Answer> {
  /**
   * Time spent on attempts and pauses, in milliseconds. Each attempt adds at most half of `maxMs`,
   * so that there is time left for retries after the device was asleep.
   */
  let elapsedMs = 0
  let lastAttemptAt = Date.now()
  let failingSince = Infinity
  /**
   * Value of `elapsedMs` at the first error response since the last attempt that got no response at
   * all.
   */
  let errorResponsesSince = Infinity
  for (;;) {
    try {
      return await attempt()
    } catch (failure) {
      elapsedMs += Math.min(Date.now() - lastAttemptAt, maxMs / 2)
      lastAttemptAt = Date.now()
      failingSince = Math.min(failingSince, elapsedMs)
      errorResponsesSince = isNoResponseError(failure)
        ? Infinity
        : Math.min(errorResponsesSince, elapsedMs)
      const isTimeUp =
        elapsedMs - failingSince >= maxOutageMs || elapsedMs - errorResponsesSince >= maxMs
      if (!isRetryable(failure) || isTimeUp) throw failure
      await pause(RETRY_INTERVAL_MS, signal)
      if (signal?.aborted) throw failure
    }
  }
}

/**
 * Like `retryTemporaryFailures`, but retries for longer. Use it for uploads that take minutes,
 * because the files would otherwise be missing or have to be uploaded again. Gives up after 5
 * minutes of error responses, or after 30 minutes without a connection.
 */
export const withUploadRetries = <Answer>(
  attempt: () => Promise<Answer>,
  signal?: AbortSignal,
  isRetryable?: (failure: unknown) => boolean,
): Promise<Answer> =>
  retryTemporaryFailures(attempt, signal, isRetryable, MAX_FILES_MS, MAX_OUTAGE_MS)

/**
 * Waits for a task that the service runs in the background, by asking regularly whether it is done.
 */
export async function pollUntilDone(
  isDone: () => Promise<boolean>,
  everyMs: number,
  signal?: AbortSignal,
  isRetryable?: (failure: unknown) => boolean,
): Promise<void> {
  let wait = everyMs
  const checkIfDoneWithBackoff = () =>
    isDone().catch((failure: unknown) => {
      // If the rate limit is reached, check less often, to leave some of the limit for the user's
      // own requests.
      if (isRateLimitError(failure)) wait = Math.max(wait, RETRY_INTERVAL_MS)
      throw failure
    })
  while (!(await retryTemporaryFailures(checkIfDoneWithBackoff, signal, isRetryable)))
    await pause(wait, signal)
}
