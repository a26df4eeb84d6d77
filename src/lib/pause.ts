/**
 * Resolves after `ms` milliseconds, or as soon as the signal is aborted. Check the signal
 * afterwards.
 */
export const pause = (ms: number, signal?: AbortSignal) =>
  new Promise<void>((done) => {
    if (signal?.aborted) return done()
    const endPause = () => {
      clearTimeout(timer)
      signal?.removeEventListener('abort', endPause)
      done()
    }
    const timer = setTimeout(endPause, ms)
    signal?.addEventListener('abort', endPause)
  })
