/** Whoever goes further than this, in pixels, means to select words, not to press. */
const MAX_TREMBLE = 8

/**
 * A mouse moves by a few pixels while it presses. Browsers then begin to drag or to select something,
 * and may press nothing: here a button, choice or fold is pressed all the same.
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
  /** The target is the row, picture or text that would be dragged; the place is that of the press. */
  const keepInPlace = (event: DragEvent) => {
    kept = pressedAt(document.elementFromPoint(event.clientX, event.clientY))
    if (!kept) return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  /** Safari forgets a press that would have dragged something: its end has no count, and no click follows. */
  const pressKept = ({ detail, target }: MouseEvent) => {
    if (detail > 0 || !press || !kept || pressedAt(target) !== kept) return
    kept.dispatchEvent(new MouseEvent('click', press))
  }
  /** Comes last, as the browser’s own answer does: a click may be taken for something else. */
  const finish = (event: MouseEvent) => {
    const control = pressedAt(event.target)
    const way = press ? Math.hypot(event.clientX - press.clientX, event.clientY - press.clientY) : 0
    if (!control || event.detail === 0 || way === 0 || way > MAX_TREMBLE) return
    // The next press would drag what this one has selected. Words elsewhere may be what it is about.
    const selection = getSelection()
    if (selection && control.contains(selection.anchorNode)) selection.removeAllRanges()
    if (event.defaultPrevented || !(control instanceof HTMLLabelElement) || !control.control) return
    // Firefox hands on no press that has moved.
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
