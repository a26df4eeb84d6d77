/**
 * Deleting an entry can also remove a line above the list, so that all rows would move up. While
 * the pointer is over the list, this keeps the height of the area above, so that the next click
 * hits the intended row.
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
