const KEYS = [' ', 'PageUp', 'PageDown', 'ArrowUp', 'ArrowDown']
/** A list that hasn't moved for so long is at rest. */
const REST_MS = 150

/**
 * In Safari what a key scrolls glides, and stops where the list is scrolled meanwhile. The library knows that
 * of the wheel alone: there, each step behind a key tells it of a turn that leads nowhere.
 */
export function scrollByKeys(scroller: HTMLElement): () => void {
  if (!isSafari(navigator)) return () => {}
  const listening = new AbortController()
  const options = { passive: true, signal: listening.signal }
  let movedAt = -Infinity
  const wait = () => {
    movedAt = performance.now()
    scroller.dispatchEvent(new WheelEvent('wheel'))
  }
  const isMoving = () => performance.now() - movedAt < REST_MS
  scroller.addEventListener('keydown', ({ key }) => KEYS.includes(key) && wait(), options)
  scroller.addEventListener('scroll', () => isMoving() && wait(), options)
  return () => listening.abort()
}

/** Or another browser with its engine, whose name Chrome bears, too. */
const isSafari = ({ userAgent }: Navigator) =>
  userAgent.includes('AppleWebKit') && !/Chrom|Android/.test(userAgent)
