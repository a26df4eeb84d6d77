export interface PollOptions {
  /**
   * The time between two requests, in milliseconds. If this is a function, it is called after each
   * request.
   */
  everyMs: number | (() => number)
  /** Whether the first request is sent immediately or after one interval. */
  firstRun?: 'now' | 'later'
  /** Whether to skip requests while the page is hidden, and send one when it is visible again. */
  whenHidden?: 'pause' | 'run'
  /** After repeated failures, the interval doubles up to this limit, in milliseconds. */
  maxBackOffMs?: number
  /** Called once if all requests have failed for a minute. The poll continues. */
  onConnectionLost?: (() => void) | undefined
}

/**
 * Maximum duration of one request of a poll. A longer one counts as failed, because a request that
 * never finishes would otherwise stop the poll for good.
 */
const MAX_REQUEST_MS = 30_000
const LOST_AFTER_MS = 60_000

/**
 * Calls `work` repeatedly, usually to send a request, until the returned function is called. The
 * signal is aborted when the poll stops or a request takes too long. If `work` throws, the poll
 * continues without showing an error, so `work` has to handle its errors itself.
 */
export function pollUntilStopped(
  work: (signal: AbortSignal) => unknown,
  options: PollOptions,
): () => void {
  const {
    everyMs,
    firstRun = 'now',
    whenHidden = 'pause',
    maxBackOffMs = 0,
    onConnectionLost,
  } = options
  const getPollInterval = () => (typeof everyMs === 'function' ? everyMs() : everyMs)
  const controller = new AbortController()
  const { signal } = controller
  let failures = 0
  /**
   * How long requests have been failing, in milliseconds, not counting the time that the device was
   * asleep.
   */
  let failingMs = 0
  let isConnectionLost = false
  let hasSkippedRequest = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const isPollingPaused = () => whenHidden === 'pause' && globalThis.document?.hidden === true

  async function sendRequest() {
    if (signal.aborted) return
    if (isPollingPaused()) {
      hasSkippedRequest = true
      // No requests are sent while the page is hidden, so restart the measurement of how long they
      // have been failing.
      failingMs = 0
      return
    }
    const startedAt = Date.now()
    try {
      await callWithTimeout(work, signal)
      failures = 0
      failingMs = 0
      isConnectionLost = false
    } catch {
      failures++
      failingMs += Math.min(Date.now() - startedAt, MAX_REQUEST_MS)
    }
    if (signal.aborted) return
    if (!isConnectionLost && failingMs >= LOST_AFTER_MS) {
      isConnectionLost = true
      onConnectionLost?.()
      // This may have stopped the poll.
      if (signal.aborted) return
    }
    const interval = getPollInterval()
    const delay = Math.min(interval * 2 ** failures, Math.max(interval, maxBackOffMs))
    // The pause until the next request counts, too.
    if (failures > 0) failingMs += delay
    scheduleNextRequest(delay)
  }

  function scheduleNextRequest(delay: number) {
    timer = setTimeout(() => void sendRequest(), delay)
  }

  function sendSkippedRequest() {
    if (!hasSkippedRequest || isPollingPaused()) return
    hasSkippedRequest = false
    void sendRequest()
  }

  globalThis.document?.addEventListener('visibilitychange', sendSkippedRequest, { signal })
  if (firstRun === 'now') void sendRequest()
  else scheduleNextRequest(getPollInterval())
  return () => {
    clearTimeout(timer)
    controller.abort()
  }
}

async function callWithTimeout(work: (signal: AbortSignal) => unknown, pollSignal: AbortSignal) {
  const requestController = new AbortController()
  const abortRequest = () => requestController.abort()
  const limit = setTimeout(abortRequest, MAX_REQUEST_MS)
  pollSignal.addEventListener('abort', abortRequest)
  try {
    const abortPromise = new Promise((_, fail) => {
      requestController.signal.addEventListener('abort', () =>
        fail(requestController.signal.reason),
      )
    })
    await Promise.race([work(requestController.signal), abortPromise])
  } finally {
    clearTimeout(limit)
    pollSignal.removeEventListener('abort', abortRequest)
  }
}
