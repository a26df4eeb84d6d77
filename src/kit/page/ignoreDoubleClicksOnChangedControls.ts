import { getAncestors, getControlName } from './focus.ts'
import { logIgnoredEvent } from './logIgnoredEvent.ts'
import { getPointerDistance } from './pointerMovement.ts'
import type { CaptureOptions } from './trackRowBeforeMove.ts'

const CONTROLS = 'a, button, input, label, select, summary, textarea, [role^="menuitem"]'

interface ClickedControl {
  target: Node | null
  control: HTMLElement | null
  name: string | undefined
  /**
   * Siblings of the control and of its ancestors that look the same, such as the other rows of its
   * list. If one of them is removed, the control may belong to another record: in a list with
   * indexes as keys, React reuses the button of a removed record for the next one, and removes the
   * last row instead.
   */
  siblings: Element[]
}

/**
 * The second click of a double click is meant for the same control as the first. If that control
 * has been replaced, the click could delete the next record, leave the next level or answer a
 * question that the user hasn't read, so it is ignored.
 *
 * For example, a double click on "Delete" in the first row: the first click deletes the row, and the
 * next row moves up. The second click would delete that one, too.
 */
export function ignoreDoubleClicksOnChangedControls(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal } as const
  const isSecondTap = trackDoubleTaps(captureOptions)
  let firstClick: ClickedControl | null = null

  /** Browsers count the clicks in `detail`, but some of them don't count taps. */
  const isSecondClick = ({ detail }: MouseEvent) => detail > 1 || isSecondTap()

  const handleMouseDown = (event: MouseEvent) => {
    // If the first click of a double click didn't hit a control, treat the second one as the first.
    // But if its target was removed, the first click did have an effect, such as opening a row.
    const hasFirstClickMissed = firstClick?.control === null && firstClick.target?.isConnected
    const isFirstClick = !isSecondClick(event) || hasFirstClickMissed
    if (isFirstClick) firstClick = describeClickedControl(event)
  }
  const handleClick = (event: MouseEvent) => {
    const isByKeyboard = event.detail === 0
    if (isByKeyboard || !isSecondClick(event)) return
    const control = getClickedControl(event)
    if (!control || !firstClick || isUnchangedControl(firstClick, control)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    logIgnoredEvent(
      event,
      ignoreDoubleClicksOnChangedControls,
      'the first click of this double click hit another control',
    )
  }
  window.addEventListener('mousedown', handleMouseDown, captureOptions)
  window.addEventListener('click', handleClick, captureOptions)
  return () => controller.abort()
}

/** Returns a function that returns whether the latest tap was the second one of a double tap. */
function trackDoubleTaps(captureOptions: CaptureOptions): () => boolean {
  let isTouch = false
  let lastMouseDown: MouseEvent | null = null
  let isSecondTap = false

  const handlePointerDown = (event: PointerEvent) => {
    isTouch = event.pointerType === 'touch'
  }
  const handleMouseDown = (event: MouseEvent) => {
    isSecondTap = isTouch && lastMouseDown !== null && isDoubleTap(lastMouseDown, event)
    lastMouseDown = event
  }
  window.addEventListener('pointerdown', handlePointerDown, captureOptions)
  window.addEventListener('mousedown', handleMouseDown, captureOptions)
  return () => isSecondTap
}

/** Detects a double tap, because iPhones report every tap as a single one. */
export const isDoubleTap = (first: MouseEvent, second: MouseEvent) =>
  second.timeStamp - first.timeStamp < 400 && getPointerDistance(first, second) < 20

function getClickedControl({ target }: Event): HTMLElement | null {
  const control = target instanceof Element ? target.closest<HTMLElement>(CONTROLS) : null
  return control instanceof HTMLLabelElement ? (control.control ?? control) : control
}

function describeClickedControl(event: MouseEvent): ClickedControl {
  const control = getClickedControl(event)
  return {
    target: event.target instanceof Node ? event.target : null,
    control,
    name: control ? getControlName(control) : undefined,
    siblings: control ? [control, ...getAncestors(control)].flatMap(getSimilarSiblings) : [],
  }
}

/** Returns whether the clicked control is the same one, and still belongs to the same record. */
const isUnchangedControl = (
  { control, name, siblings }: ClickedControl,
  clickedControl: HTMLElement,
) =>
  clickedControl === control &&
  getControlName(clickedControl) === name &&
  siblings.every((each) => each.isConnected)

const getSimilarSiblings = ({ tagName, className, parentElement }: Element) =>
  Array.from(parentElement?.children ?? []).filter(
    (each) => each.tagName === tagName && each.className === className,
  )
