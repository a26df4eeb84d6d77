import { logIgnoredEvent } from './logIgnoredEvent.ts'
import { getRowOfEvent, hasRowMovedUnnoticed } from './rowMovement.ts'
import { trackRowBeforeMove, type CaptureOptions } from './trackRowBeforeMove.ts'

/**
 * Ignores a click if a response has moved the rows right before it. For example, the pointer is on
 * the row "Oak Lane". A new row appears above it, so that "Harbor Street" is now under the pointer,
 * and 0.1 seconds later the user clicks. The click was meant for "Oak Lane".
 *
 * Users expect rows to move after their own clicks and while scrolling, so these moves don't count.
 */
export function ignoreClicksOnMovedRows(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal } as const
  const isMouseClickMisplaced = trackMouseDownOnMovedRows(captureOptions)
  const isTapMisplaced = trackTouchOnMovedRows(captureOptions)

  const handleClick = (event: MouseEvent) => {
    // Clicks by keyboard have no `detail`. They don't depend on the pointer.
    if (event.detail === 0) return
    if (!isMouseClickMisplaced() && !isTapMisplaced(event)) return
    event.preventDefault()
    event.stopImmediatePropagation()
    logIgnoredEvent(event, ignoreClicksOnMovedRows, 'this row has just moved under the pointer')
  }
  window.addEventListener('click', handleClick, captureOptions)
  return () => controller.abort()
}

/**
 * Returns a function that returns whether the latest mouse click is misplaced: it was meant for the
 * row that was under the pointer before.
 */
function trackMouseDownOnMovedRows(captureOptions: CaptureOptions): () => boolean {
  // In the example above, `getRowBeforeMove` returns "Oak Lane", and the clicked row is "Harbor
  // Street". If no row has just moved, it returns null.
  const { getRowBeforeMove, forgetMove } = trackRowBeforeMove(captureOptions)
  /** Doesn't include ignored clicks, because the user didn't mean to click these rows. */
  let lastClickedRow: Element | null = null
  let isLatestClickMisplaced = false

  const isClickMisplaced = (row: Element | null) => {
    const rowBeforeMove = getRowBeforeMove()
    if (!row || !rowBeforeMove) return false
    // The user's last click may have moved the rows, for example by deleting or expanding one.
    const isResultOfLastClick = rowBeforeMove === lastClickedRow || row === lastClickedRow
    return !isResultOfLastClick && areDifferentRows(rowBeforeMove, row)
  }
  // Decide this on `mousedown`, because the rows may move again before `click`, for example when a
  // field loses the focus. A touch also fires `mousedown`, but `getRowBeforeMove` only works for the
  // mouse, and returns null.
  const handleMouseDown = (event: MouseEvent) => {
    const row = getRowOfEvent(event)
    isLatestClickMisplaced = isClickMisplaced(row)
    if (isLatestClickMisplaced) return
    lastClickedRow = row
    forgetMove()
  }
  window.addEventListener('mousedown', handleMouseDown, captureOptions)
  return () => isLatestClickMisplaced
}

/**
 * Returns a function that returns whether a click comes from a tap on a row that has just moved. On
 * touch screens there is no pointer between two taps, so this compares the positions of the rows.
 */
function trackTouchOnMovedRows(captureOptions: CaptureOptions): (click: MouseEvent) => boolean {
  /** Null if the pointer isn't a finger. */
  let touchedAt: number | null = null
  const rememberTouchTime = ({ pointerType }: PointerEvent) => {
    touchedAt = pointerType === 'touch' ? performance.now() : null
  }
  window.addEventListener('pointerdown', rememberTouchTime, captureOptions)
  return (click) => touchedAt !== null && hasRowMovedUnnoticed(click, touchedAt)
}

/**
 * Returns whether two elements are rows of different records. A list that was remounted has new
 * elements for the same rows, so compare their text.
 */
const areDifferentRows = (one: Element, other: Element) =>
  !one.contains(other) && !other.contains(one) && one.textContent !== other.textContent
