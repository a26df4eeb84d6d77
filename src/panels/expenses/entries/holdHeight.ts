/**
 * What stands above a list may lose a line with one of its rows. It keeps its room while the hand lies on
 * the list, since the next press is meant for what lies there.
 */
export function holdHeight(above: HTMLElement, list: HTMLElement) {
  if (!list.matches(':hover')) return
  above.style.minHeight = `${above.offsetHeight}px`
  const watch = new AbortController()
  const look = ({ target }: Event) => {
    if (target instanceof Node && list.contains(target)) return
    above.style.removeProperty('min-height')
    watch.abort()
  }
  window.addEventListener('pointerover', look, { signal: watch.signal })
}
