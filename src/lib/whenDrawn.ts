/** A page in view may still get no frames, as behind another window. */
const MAX_WAIT_MS = 500

/** Settles once the browser has drawn what has just changed; at once where it doesn't draw. */
export const whenDrawn = () =>
  new Promise<void>((done) => {
    if (document.hidden) return done()
    // Also while the page goes.
    const signal = AbortSignal.timeout(MAX_WAIT_MS)
    document.addEventListener('visibilitychange', () => done(), { signal })
    // A frame is drawn after its callbacks.
    requestAnimationFrame(() => setTimeout(done))
    setTimeout(done, MAX_WAIT_MS)
  })
