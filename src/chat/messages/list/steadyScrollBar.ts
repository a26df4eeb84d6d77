/**
 * Browsers lose hold of a scroll bar whose length changes under the pointer. What the list learns about
 * its height while it is dragged shows when it is let go.
 */
export function steadyScrollBar(scroller: HTMLElement): () => void {
  const listening = new AbortController()
  const hold = ({ target }: MouseEvent) => {
    const list = scroller.firstElementChild
    if (target !== scroller || !(list instanceof HTMLElement)) return
    const height = `${list.offsetHeight}px`
    const setHeight = (value: string) => {
      list.style.minHeight = value
      list.style.maxHeight = value
    }
    setHeight(height)
    // Not every browser tells of the release, but the page hears of the pointer only from then on.
    const released = { once: true, signal: listening.signal }
    document.addEventListener('pointermove', () => setHeight(''), released)
  }
  scroller.addEventListener('mousedown', hold, { signal: listening.signal })
  return () => listening.abort()
}
