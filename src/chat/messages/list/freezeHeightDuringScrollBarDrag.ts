/**
 * Keeps the height of the message list unchanged while the user drags its scroll bar. Browsers stop
 * the drag if the length of the scroll bar changes.
 */
export function freezeHeightDuringScrollBarDrag(scroller: HTMLElement): () => void {
  const listening = new AbortController()
  const freezeListHeight = ({ target }: MouseEvent) => {
    const list = scroller.firstElementChild
    if (target !== scroller || !(list instanceof HTMLElement)) return
    const height = `${list.offsetHeight}px`
    const setListHeight = (value: string) => {
      list.style.minHeight = value
      list.style.maxHeight = value
    }
    setListHeight(height)
    // Some browsers fire no event when the scroll bar is released. They don't fire `pointermove`
    // during the drag either, so the first `pointermove` shows that the drag has ended.
    const released = { once: true, signal: listening.signal }
    document.addEventListener('pointermove', () => setListHeight(''), released)
  }
  scroller.addEventListener('mousedown', freezeListHeight, { signal: listening.signal })
  return () => listening.abort()
}
