/**
 * Maximum time to wait for the browser to render. Even a visible page may get no animation frames,
 * for example behind another window.
 */
const MAX_WAIT_MS = 500

/**
 * Resolves after the browser has rendered the latest changes, or immediately if the page is hidden.
 */
export const waitForNextPaint = () =>
  new Promise<void>((done) => {
    if (document.hidden) return done()
    // Also resolve when the user leaves the page.
    const signal = AbortSignal.timeout(MAX_WAIT_MS)
    document.addEventListener('visibilitychange', () => done(), { signal })
    // The browser renders a frame after it has run the frame's callbacks, so wait for the next
    // task.
    requestAnimationFrame(() => setTimeout(done))
    setTimeout(done, MAX_WAIT_MS)
  })
