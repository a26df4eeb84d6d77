/**
 * Elements that toasts must not cover: the buttons of a form, and the field, control or row that
 * has the focus. Other buttons at the end of an element need the attribute `data-qv-foot`.
 */
const IN_USE =
  'form footer, dialog footer, .qv-panel-footer, .qv-save-bar, [data-qv-foot], .qv-thread-composer, ' +
  ':focus:is(input, textarea, select, button, a, li, [contenteditable])'

/**
 * Keeps a box, such as a toast, at the bottom of a panel or dialog, as low as possible without
 * covering buttons or the focused control. If there is no such place, the box is at the top.
 * Returns a function that stops repositioning the box.
 */
export function keepBoxAboveControls(box: HTMLElement, layer: Element): () => void {
  function moveBoxAboveControls() {
    // Don't move the box while the user is clicking it or while the focus is in it.
    if (box.matches(':active, :focus-within')) return
    const { top, bottom: layerBottom } = layer.getBoundingClientRect()
    const { left, right, height } = box.getBoundingClientRect()
    const inUse = Array.from(layer.querySelectorAll(IN_USE))
      .filter((element) => !box.contains(element))
      .map((element) => element.getBoundingClientRect())
      .filter((each) => each.height > 0 && each.left < right && each.right > left)
      .sort((one, other) => other.bottom - one.bottom)
    const bottom = inUse.reduce(
      (free, each) => (each.top < free && each.bottom > free - height ? each.top : free),
      layerBottom,
    )
    // Use whole pixels. A value that the browser rounds would count as a change, and this function
    // would run again.
    const next = `${Math.round(layerBottom - Math.max(bottom, top + height))}px`
    if (box.style.bottom !== next) box.style.bottom = next
  }
  const resizeObserver = new ResizeObserver(moveBoxAboveControls)
  resizeObserver.observe(layer)
  resizeObserver.observe(box)
  const mutationObserver = new MutationObserver(moveBoxAboveControls)
  mutationObserver.observe(layer, { subtree: true, childList: true, attributes: true })
  const controller = new AbortController()
  const { signal } = controller
  layer.addEventListener('focusin', moveBoxAboveControls, { signal })
  layer.addEventListener('scroll', moveBoxAboveControls, { signal, capture: true })
  return () => {
    resizeObserver.disconnect()
    mutationObserver.disconnect()
    controller.abort()
  }
}
