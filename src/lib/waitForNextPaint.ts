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
    // Also resolve when the page becomes hidden, because browsers don't render hidden pages.
    const signal = AbortSignal.timeout(MAX_WAIT_MS)
    document.addEventListener('visibilitychange', () => done(), { signal })
    // Animation frame callbacks run before the browser renders the frame. The timeout inside the
    // callback runs after that.
    requestAnimationFrame(() => setTimeout(done))
    setTimeout(done, MAX_WAIT_MS)
  })
