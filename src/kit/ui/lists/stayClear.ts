/**
 * A form's buttons, what is being typed in or was just pressed, and the row that is next. Buttons that stay
 * at the end of something else say so with `data-qv-foot`.
 */
const IN_USE =
  'form footer, dialog footer, .qv-panel-footer, .qv-save-bar, [data-qv-foot], .qv-thread-composer, ' +
  ':focus:is(input, textarea, select, button, a, li, [contenteditable])'

/**
 * Lays a box over the foot of a panel or dialog, as far down as it covers nothing that is in use there.
 * Where there is no such place it lies at the top.
 */
export function stayClear(box: HTMLElement, layer: Element): () => void {
  function lay() {
    // What is being pressed there stays where it is.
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
    // Whole pixels: whatever a browser would round counts as a change, to which this answers.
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
