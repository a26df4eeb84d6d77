export interface PollOptions {
  /** A function is asked after each run. */
  everyMs: number | (() => number)
  /** The first run: at once or after one interval. */
  first?: 'now' | 'later'
  /** What a hidden page does: skip the request, or go on. Becoming visible runs a skipped one at once. */
  whenHidden?: 'pause' | 'run'
  /** After failures in a row the interval doubles, up to this. */
  backOffMs?: number
  /** Hears once when nothing but failures has come for a minute. The poll goes on. */
  onLost?: (() => void) | undefined
}

/** What takes longer has failed: a request that hangs would end the poll for good. */
const MAX_RUN_MS = 30_000
const LOST_AFTER_MS = 60_000

/**
 * Runs one request at a time until stopped. `work` gets a signal that ends with the poll, or when it
 * takes too long; a failure counts for the back-off and is otherwise the worker's own business.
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
  /** How long they have lasted, without a device’s sleep; infinite once that was told. */
  let failingMs = 0
  let skipped = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const hidden = () => whenHidden === 'pause' && globalThis.document?.hidden === true

  async function run() {
    if (signal.aborted) return
    if (hidden()) {
      skipped = true
      // Nobody has asked meanwhile.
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
