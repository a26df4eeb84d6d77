/** If the pointer moves further than this, in pixels, the user wants to select text. */
const MAX_TREMBLE = 8

/**
 * A mouse often moves by a few pixels during a click. Browsers then start to drag or select
 * something, and may not fire a click. This clicks the button, checkbox or section anyway.
 */
export function steadyPresses(): () => void {
  const controller = new AbortController()
  const early = { capture: true, signal: controller.signal }
  let press: MouseEvent | null = null
  let kept: Element | null = null

  const note = (event: MouseEvent) => {
    press = event
    kept = null
  }
  /**
   * The target is the row, picture or text that would be dragged, so look for the control at the
   * position of the press.
   */
  const keepInPlace = (event: DragEvent) => {
    kept = pressedAt(document.elementFromPoint(event.clientX, event.clientY))
    if (!kept) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  /** In Safari, a press that would start a drag ends with a `detail` of 0 and without a click. */
  const pressKept = ({ detail, target }: MouseEvent) => {
    if (detail > 0 || !press || !kept || pressedAt(target) !== kept) return
    kept.dispatchEvent(new MouseEvent('click', press))
  }
  /** Runs last, like the browser's default action, because other handlers may prevent it. */
  const finish = (event: MouseEvent) => {
    const control = pressedAt(event.target)
    const way = press ? Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) : 0
    if (!control || event.detail === 0 || way === 0 || way > MAX_TREMBLE) return
    // Otherwise, the next press would drag the selected text. A selection elsewhere is kept,
    // because the button may apply to it.
    const selection = getSelection()
    if (selection && control.contains(selection.anchorNode)) selection.removeAllRanges()
    if (event.defaultPrevented || !(control instanceof HTMLLabelElement) || !control.control) return
    // Firefox doesn't pass a click on a label to its control if the pointer has moved.
    event.preventDefault()
    control.control.focus({ preventScroll: true })
    control.control.click()
  }
  window.addEventListener('mousedown', note, early)
  window.addEventListener('dragstart', keepInPlace, early)
  window.addEventListener('mouseup', pressKept, { signal: controller.signal })
  window.addEventListener('click', finish, { signal: controller.signal })
  return () => controller.abort()
}

function pressedAt(place: EventTarget | null): Element | null {
  const control =
    place instanceof Element && place.closest('a, button, input, label, select, summary, textarea')
  return control && control.matches('.qv-button, button, label, summary') ? control : null
}
