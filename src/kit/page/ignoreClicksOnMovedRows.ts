import { logIgnoredEvent } from './logIgnoredEvent.ts'
import {
  getRowOfEvent,
  hasRowMovedBeforeTouch,
  MAX_CLICK_MOVEMENT,
  REACTION_MS,
} from './rowMovement.ts'

type PointerPosition = Pick<MouseEvent, 'clientX' | 'clientY'>

/**
 * Ignores a click if a response has moved the rows right before it, for example because an error
 * has appeared above them. The click was meant for the row that was there before. Users expect rows
 * to move after their own clicks and while scrolling, so these moves don't count.
 *
 * With a mouse, the rows under the pointer show whether they have moved. Touch screens have no
 * pointer between two taps, so `rowMovement.ts` compares positions instead.
 */
export function ignoreClicksOnMovedRows(): () => void {
  const controller = new AbortController()
  const captureOptions = { capture: true, signal: controller.signal }
  let pointer: PointerPosition = { clientX: -1, clientY: -1 }
  let rowAtPointer: Element | null = null
  /** The row that was under the pointer before the rows moved. */
  let previousRow: { row: Element | null; movedAt: number; place: PointerPosition } | null = null
  let clickedRow: Element | null = null
  let scrolledAt = -Infinity
  let isMisplaced = false
  let touchedAt: number | null = null

  const haveRowsJustMoved = () =>
    previousRow !== null && performance.now() - previousRow.movedAt < REACTION_MS
  const handlePointerOver = (event: PointerEvent) => {
    const row = getRowOfEvent(event)
    const isPointerStill = event.pointerType === 'mouse' && getPointerDistance(event, pointer) === 0
    const isScrolling = performance.now() - scrolledAt < REACTION_MS
    if (!isPointerStill || isScrolling) previousRow = null
    // The pointer is over another row without having moved, so the rows have moved.
    else if (row !== rowAtPointer) {
      // If the rows have moved several times, the user still expects the first one.
      const expectedRow = haveRowsJustMoved() && previousRow ? previousRow.row : rowAtPointer
      previousRow = { row: expectedRow, movedAt: performance.now(), place: event }
    }
    rowAtPointer = row
    pointer = event
  }
  const handlePointerMove = (event: PointerEvent) => {
    pointer = event
    if (previousRow && getPointerDistance(event, previousRow.place) > MAX_CLICK_MOVEMENT)
      previousRow = null
  }
  const detectMisplacedClick = (event: MouseEvent) => {
    const row = getRowOfEvent(event)
    const expectedRow = haveRowsJustMoved() ? previousRow?.row : null
    isMisplaced = Boolean(
      row &&
      expectedRow &&
      expectedRow !== clickedRow &&
      row !== clickedRow &&
      areDifferentRows(expectedRow, row),
    )
    if (isMisplaced) return
    clickedRow = row
    // The click has hit the row that the user expected, so forget earlier movements.
    previousRow = null
  }
  const handleClick = (event: MouseEvent) => {
    const isUnexpected =
      isMisplaced || (touchedAt !== null && hasRowMovedBeforeTouch(event, touchedAt))
    if (!isUnexpected || event.detail === 0) return
    event.preventDefault()
    event.stopImmediatePropagation()
    logIgnoredEvent(event, ignoreClicksOnMovedRows, 'this row has just moved under the pointer')
  }
  const rememberTouchTime = ({ pointerType }: PointerEvent) => {
    touchedAt = pointerType === 'touch' ? performance.now() : null
  }
  const rememberScrollTime = () => {
    scrolledAt = performance.now()
  }
  /**
   * Extends the time that counts as scrolling, because the page continues to scroll for a while
   * after the last key or turn of the wheel.
   */
  const extendScrollTimeIfRecent = () => {
    if (performance.now() - scrolledAt < REACTION_MS) rememberScrollTime()
  }
  window.addEventListener('pointerover', handlePointerOver, captureOptions)
  window.addEventListener('pointermove', handlePointerMove, captureOptions)
  window.addEventListener('pointerdown', rememberTouchTime, captureOptions)
  window.addEventListener('wheel', rememberScrollTime, { ...captureOptions, passive: true })
  window.addEventListener('keydown', rememberScrollTime, captureOptions)
  window.addEventListener('scroll', extendScrollTimeIfRecent, captureOptions)
  window.addEventListener('mousedown', detectMisplacedClick, captureOptions)
  window.addEventListener('click', handleClick, captureOptions)
  return () => controller.abort()
}

const getPointerDistance = (one: PointerPosition, other: PointerPosition) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)

/**
 * Returns whether two elements are rows of different records. A list that was remounted has new
 * elements for the same rows, so compare their text.
 */
const areDifferentRows = (one: Element, other: Element) =>
  !one.contains(other) && !other.contains(one) && one.textContent !== other.textContent
