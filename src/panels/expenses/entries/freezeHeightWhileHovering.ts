/**
 * Keeps the height of the area above a list while the pointer is over the list. Otherwise, deleting
 * an entry could shrink the area and move the rows, and the next click would hit the wrong one.
 */
export function freezeHeightWhileHovering(area: HTMLElement, list: HTMLElement) {
  if (!list.matches(':hover')) return
  area.style.minHeight = `${area.offsetHeight}px`
  const controller = new AbortController()
  const handlePointerOver = ({ target }: Event) => {
    if (target instanceof Node && list.contains(target)) return
    area.style.removeProperty('min-height')
    controller.abort()
  }
  window.addEventListener('pointerover', handlePointerOver, { signal: controller.signal })
}
