import { logIgnoredEvent } from './logIgnoredEvent.ts'
import { getPointerDistance, MAX_CLICK_MOVEMENT } from './pointerMovement.ts'

/**
 * A mouse often moves by a few pixels during a click. Browsers then start to drag or select
 * something, and may not fire a click. This clicks the button, checkbox or section anyway.
 */
export function preserveClicksWhenMouseMoves(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  let mouseDown: MouseEvent | null = null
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
    if (
      detail > 0 ||
      !mouseDown ||
      !controlOfPreventedDrag ||
      getPressedControl(target) !== controlOfPreventedDrag
    )
      return
    controlOfPreventedDrag.dispatchEvent(new MouseEvent('click', mouseDown))
  }
  /**
   * Runs after all other click handlers, because a click on a label must not be passed on to its
   * control if one of them has called `preventDefault`.
   */
  const handleClick = (event: MouseEvent) => {
    const control = getPressedControl(event.target)
    const distance = mouseDown ? getPointerDistance(event, mouseDown) : 0
    if (!control || event.detail === 0 || distance === 0 || distance > MAX_CLICK_MOVEMENT) return
    // The mouse movement may have selected text in the control. Clear this selection, because the
    // next click would drag the text. Keep a selection elsewhere, because the button may apply to
    // it.
    const selection = getSelection()
    if (selection && control.contains(selection.anchorNode)) selection.removeAllRanges()
    if (event.defaultPrevented || !(control instanceof HTMLLabelElement) || !control.control) return
    // Firefox doesn't pass a click on a label to its control if the pointer has moved.
    event.preventDefault()
    control.control.focus({ preventScroll: true })
    control.control.click()
  }
  window.addEventListener('mousedown', handleMouseDown, captureOptions)
  window.addEventListener('dragstart', preventDragFromPressedControl, captureOptions)
  window.addEventListener('mouseup', dispatchMissingClick, { signal: controller.signal })
  window.addEventListener('click', handleClick, { signal: controller.signal })
  return () => controller.abort()
}

function getPressedControl(target: EventTarget | null): Element | null {
  const control =
    target instanceof Element &&
    target.closest('a, button, input, label, select, summary, textarea')
  return control && control.matches('.qv-button, button, label, summary') ? control : null
}
