const KEYS = [' ', 'PageUp', 'PageDown', 'ArrowUp', 'ArrowDown']
/** The list counts as idle after this time without scrolling. */
const IDLE_MS = 150

/**
 * In Safari, smooth scrolling by keyboard stops when a script sets the scroll position. The
 * virtualization library does that, except during `wheel` events. So fire a `wheel` event without a
 * distance for each step of the scrolling.
 */
export function preventKeyboardScrollInterruption(scroller: HTMLElement): () => void {
  if (!isSafari(navigator)) return () => {}
  const listening = new AbortController()
  const options = { passive: true, signal: listening.signal }
  let lastScrollAt = -Infinity
  const sendWheelEvent = () => {
    lastScrollAt = performance.now()
    scroller.dispatchEvent(new WheelEvent('wheel'))
  }
  const isScrolling = () => performance.now() - lastScrollAt < IDLE_MS
  scroller.addEventListener(
    'keydown',
    ({ key }) => {
      if (KEYS.includes(key)) sendWheelEvent()
    },
    options,
  )
  scroller.addEventListener(
    'scroll',
    () => {
      if (isScrolling()) sendWheelEvent()
    },
    options,
  )
  return () => listening.abort()
}

/**
 * Whether the browser uses Safari's engine. Chrome and Android browsers are excluded, although they
 * contain the engine's name in their user agent, too.
 */
const isSafari = ({ userAgent }: Navigator) =>
  userAgent.includes('AppleWebKit') && !/Chrom|Android/.test(userAgent)
