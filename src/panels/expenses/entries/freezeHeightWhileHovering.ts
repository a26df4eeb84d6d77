/**
 * Deleting an entry can also remove a line above the list, which would move the rows up. This freezes the height
 * of the area above while the pointer is over the list, so that the next click hits the right row.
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
