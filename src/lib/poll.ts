export interface PollOptions {
  /** If this is a function, it is called after each run. */
  everyMs: number | (() => number)
  /** Whether the first run starts immediately or after one interval. */
  first?: 'now' | 'later'
  /** Whether to skip requests while the page is hidden, and send one when it is visible again. */
  whenHidden?: 'pause' | 'run'
  /** After repeated failures, the interval doubles up to this limit. */
  backOffMs?: number
  /** Called once if all requests have failed for a minute. The poll continues. */
  onLost?: (() => void) | undefined
}

/**
 * A run that takes longer counts as failed. Otherwise, a request that never finishes would stop the
 * poll for good.
 */
const MAX_RUN_MS = 30_000
const LOST_AFTER_MS = 60_000

/**
 * Runs one request at a time until the returned function is called. The signal is aborted when the
 * poll stops or a run takes too long. Failures only affect the interval, so `work` has to handle
 * them itself.
 */
export function startPoll(
  work: (signal: AbortSignal) => unknown,
  options: PollOptions,
): () => void {
  const { everyMs, first = 'now', whenHidden = 'pause', backOffMs = 0, onLost } = options
  const interval = () => (typeof everyMs === 'function' ? everyMs() : everyMs)
  const controller = new AbortController()
  const { signal } = controller
  let failures = 0
  /**
   * How long requests have been failing, without the time that the device was asleep. Infinity
   * after this was reported.
   */
  let failingMs = 0
  let skipped = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const hidden = () => whenHidden === 'pause' && globalThis.document?.hidden === true

  async function run() {
    if (signal.aborted) return
    if (hidden()) {
      skipped = true
      // No requests are sent while the page is hidden, so this time doesn't count as failed.
      if (failingMs !== Infinity) failingMs = 0
      return
    }
    const begun = Date.now()
    try {
      await withinLimit(work, signal)
      failures = 0
      failingMs = 0
    } catch {
      failures++
      failingMs += Math.min(Date.now() - begun, MAX_RUN_MS)
    }
    if (signal.aborted) return
    if (failingMs >= LOST_AFTER_MS && failingMs !== Infinity) {
      failingMs = Infinity
      onLost?.()
      if (signal.aborted) return
    }
    const wait = interval()
    const delay = Math.min(wait * 2 ** failures, Math.max(wait, backOffMs))
    if (failures > 0) failingMs += delay
    schedule(delay)
  }

  function schedule(delay: number) {
    timer = setTimeout(() => void run(), delay)
  }

  function resume() {
    if (!skipped || hidden()) return
    skipped = false
    void run()
  }

  globalThis.document?.addEventListener('visibilitychange', resume, { signal })
  if (first === 'now') void run()
  else schedule(interval())
  return () => {
    clearTimeout(timer)
    controller.abort()
  }
}

async function withinLimit(work: (signal: AbortSignal) => unknown, poll: AbortSignal) {
  const run = new AbortController()
  const end = () => run.abort()
  const limit = setTimeout(end, MAX_RUN_MS)
  poll.addEventListener('abort', end)
  try {
    const ended = new Promise((_, fail) => {
      run.signal.addEventListener('abort', () => fail(run.signal.reason))
    })
    await Promise.race([work(run.signal), ended])
  } finally {
    clearTimeout(limit)
    poll.removeEventListener('abort', end)
  }
}
