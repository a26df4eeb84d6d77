/**
 * Elements that must not be covered: the buttons of a form, the field or control that has the
 * focus, and the next row. Other buttons at the end of an element need the attribute
 * `data-qv-foot`.
 */
const IN_USE =
  'form footer, dialog footer, .qv-panel-footer, .qv-save-bar, [data-qv-foot], .qv-thread-composer, ' +
  ':focus:is(input, textarea, select, button, a, li, [contenteditable])'

/**
 * Places a box at the bottom of a panel or dialog, as low as possible without covering anything
 * that is in use. If there is no such place, the box is at the top.
 */
export function stayClear(box: HTMLElement, layer: Element): () => void {
  function lay() {
    // Don't move the box while the user is clicking something in it.
    if (box.matches(':active, :focus-within')) return
    const { top, bottom: foot } = layer.getBoundingClientRect()
    const { left, right, height } = box.getBoundingClientRect()
    const inUse = Array.from(layer.querySelectorAll(IN_USE))
      .filter((element) => !box.contains(element))
      .map((element) => element.getBoundingClientRect())
      .filter((each) => each.height > 0 && each.left < right && each.right > left)
      .sort((one, other) => other.bottom - one.bottom)
    const bottom = inUse.reduce(
      (free, each) => (each.top < free && each.bottom > free - height ? each.top : free),
      foot,
    )
    // Use whole pixels. A value that the browser rounds would count as a change, and this function
    // would run again.
    const next = `${Math.round(foot - Math.max(bottom, top + height))}px`
    if (box.style.bottom !== next) box.style.bottom = next
  }
  const sizes = new ResizeObserver(lay)
  sizes.observe(layer)
  sizes.observe(box)
  const changes = new MutationObserver(lay)
  changes.observe(layer, { subtree: true, childList: true, attributes: true })
  const leaving = new AbortController()
  const { signal } = leaving
  layer.addEventListener('focusin', lay, { signal })
  layer.addEventListener('scroll', lay, { signal, capture: true })
  return () => {
    sizes.disconnect()
    changes.disconnect()
    leaving.abort()
  }
}
