export interface PollOptions {
  /** A function is asked after each run. */
  everyMs: number | (() => number)
  /** The first run: at once or after one interval. */
  first?: 'now' | 'later'
  /** What a hidden page does: skip the request, or go on. Becoming visible runs a skipped one at once. */
  whenHidden?: 'pause' | 'run'
  /** After failures in a row the interval doubles, up to this. */
  backOffMs?: number
}

/**
 * Runs one request at a time until stopped. `work` gets a signal that stopping aborts; a failure
 * counts for the back-off and is otherwise the worker's own business.
 */
export function startPoll(
  work: (signal: AbortSignal) => unknown,
  options: PollOptions,
): () => void {
  const { everyMs, first = 'now', whenHidden = 'pause', backOffMs = 0 } = options
  const interval = () => (typeof everyMs === 'function' ? everyMs() : everyMs)
  const controller = new AbortController()
  const { signal } = controller
  let failures = 0
  let skipped = false
  let timer: ReturnType<typeof setTimeout> | undefined

  const hidden = () => whenHidden === 'pause' && globalThis.document?.hidden === true

  async function run() {
    if (signal.aborted) return
    if (hidden()) {
      skipped = true
      return
    }
    try {
      await work(signal)
      failures = 0
    } catch {
      failures++
    }
    if (signal.aborted) return
    const wait = interval()
    schedule(Math.min(wait * 2 ** failures, Math.max(wait, backOffMs)))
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
