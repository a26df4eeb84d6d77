import { logIgnoredEvent } from './logIgnoredEvent.ts'
import { getPointerDistance, MAX_CLICK_MOVEMENT } from './pointerMovement.ts'

/**
 * A mouse often moves by a few pixels during a click. Browsers then start to drag or select
 * something, and may not fire a click. This clicks the button, checkbox or section anyway:
 *
 * 1. `mousedown` on a button, then the mouse moves.
 * 2. `dragstart`, if something around the button can be dragged: prevent it.
 * 3. `mouseup`: Safari fires no `click` after a prevented drag, so dispatch it.
 * 4. `click`: remove the text selection that the movement has caused. In Firefox, also pass a click on
 *    a label to its control.
 */
export function preserveClicksWhenMouseMoves(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  let mouseDown: MouseEvent | null = null
  /** Null if no drag was prevented since the last `mousedown`. */
  let controlOfPreventedDrag: Element | null = null

  const handleMouseDown = (event: MouseEvent) => {
    mouseDown = event
    controlOfPreventedDrag = null
  }
  /**
   * Prevents a drag that begins on a control, because the user wants to click it. The event's
   * target is the row, picture or text that would be dragged, so look for the control at the
   * position of the pointer.
   */
  const preventDragFromPressedControl = (event: DragEvent) => {
    controlOfPreventedDrag = getPressedControl(
      document.elementFromPoint(event.clientX, event.clientY),
    )
    if (!controlOfPreventedDrag) return
    event.preventDefault()
    event.stopImmediatePropagation()
    logIgnoredEvent(
      event,
      preserveClicksWhenMouseMoves,
      'a press on this control is always a click',
    )
  }
  /**
   * After a press that could have started a drag, Safari fires a `mouseup` with a `detail` of 0 and
   * no click, so click the control here.
   */
  const dispatchMissingClick = ({ detail, target }: MouseEvent) => {
    if (!mouseDown || !controlOfPreventedDrag) return
    const isClickMissing = detail === 0 && getPressedControl(target) === controlOfPreventedDrag
    if (isClickMissing) controlOfPreventedDrag.dispatchEvent(new MouseEvent('click', mouseDown))
  }
  /** Handles clicks that browsers do fire, although the mouse has moved. */
  const finishClickAfterMovement = (event: MouseEvent) => {
    const isByKeyboard = event.detail === 0
    const control = getPressedControl(event.target)
    if (!mouseDown || !control || isByKeyboard) return
    const distance = getPointerDistance(event, mouseDown)
    if (distance === 0 || distance > MAX_CLICK_MOVEMENT) return
    clearSelectionIn(control)
    if (control instanceof HTMLLabelElement) clickControlOfLabel(control, event)
  }
  window.addEventListener('mousedown', handleMouseDown, captureOptions)
  window.addEventListener('dragstart', preventDragFromPressedControl, captureOptions)
  window.addEventListener('mouseup', dispatchMissingClick, { signal: controller.signal })
  // Run this after all other click handlers, because one of them may call `preventDefault`.
  window.addEventListener('click', finishClickAfterMovement, { signal: controller.signal })
  return () => controller.abort()
}

/**
 * The mouse movement may have selected text in the control, which the next click would drag. Keeps a
 * selection elsewhere, because the button may apply to it.
 */
function clearSelectionIn(control: Element) {
  const selection = getSelection()
  if (selection && control.contains(selection.anchorNode)) selection.removeAllRanges()
}

/** Firefox doesn't pass a click on a label to its control if the pointer has moved. */
function clickControlOfLabel({ control }: HTMLLabelElement, event: MouseEvent) {
  if (!control || event.defaultPrevented) return
  event.preventDefault()
  control.focus({ preventScroll: true })
  control.click()
}

/**
 * Returns the pressed button, label or `<summary>`. Text links and fields keep their own behavior,
 * even if they are inside a label.
 */
function getPressedControl(target: EventTarget | null): Element | null {
  const control =
    target instanceof Element &&
    target.closest('a, button, input, label, select, summary, textarea')
  return control && control.matches('.qv-button, button, label, summary') ? control : null
}
