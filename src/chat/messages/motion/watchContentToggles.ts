/** Expanded or collapsed content has reached its final height after this time. */
const TOGGLE_ANIMATION_MS = 300

const TOGGLE_SELECTOR = 'summary, [aria-expanded]:not([aria-haspopup])'

/**
 * Detects when the user expands or collapses content in the list, which also moves the end of the
 * list. If the user clicks several toggles in quick succession, `onEnd` is called once, after the
 * last one.
 */
export function watchContentToggles(
  list: HTMLElement,
  signal: AbortSignal,
  { onStart, onEnd }: { onStart: () => void; onEnd: () => void },
): void {
  let endTimer: ReturnType<typeof setTimeout> | undefined

  const handleClick = ({ target }: MouseEvent) => {
    if (!(target instanceof Element && target.closest(TOGGLE_SELECTOR))) return
    onStart()
    clearTimeout(endTimer)
    // Start the timer in the next frame, because on slow devices, it takes a while until the
    // content starts to expand.
    requestAnimationFrame(() => {
      // Two clicks within one frame would start two timers.
      clearTimeout(endTimer)
      endTimer = setTimeout(onEnd, TOGGLE_ANIMATION_MS)
    })
  }
  list.addEventListener('click', handleClick, { signal })
}
