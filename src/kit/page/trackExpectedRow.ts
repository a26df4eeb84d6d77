import { getRowOfEvent, MAX_CLICK_MOVEMENT, REACTION_MS } from './rowMovement.ts'

type PointerPosition = Pick<MouseEvent, 'clientX' | 'clientY'>

/**
 * Tracks which row the user expects under the mouse pointer. If the rows have just moved while the
 * pointer stayed still, that is the row that was there before. Rows that move while the user scrolls
 * don't count.
 */
export function trackExpectedRow(captureOptions: { capture: true; signal: AbortSignal }) {
  let lastPointerPosition: PointerPosition = { clientX: -1, clientY: -1 }
  let rowAtPointer: Element | null = null
  let rowBeforeMove: {
    /** Null if there was no row under the pointer. */
    row: Element | null
    movedAt: number
    pointer: PointerPosition
  } | null = null
  let scrolledAt = -Infinity

  const haveRowsJustMoved = () =>
    rowBeforeMove !== null && performance.now() - rowBeforeMove.movedAt < REACTION_MS
  const handlePointerOver = (event: PointerEvent) => {
    const row = getRowOfEvent(event)
    const isPointerStill =
      event.pointerType === 'mouse' && getPointerDistance(event, lastPointerPosition) === 0
    const isScrolling = performance.now() - scrolledAt < REACTION_MS
    if (!isPointerStill || isScrolling) rowBeforeMove = null
    // The pointer is over another row without having moved, so the rows have moved.
    else if (row !== rowAtPointer) {
      // If the rows have moved several times, the user still expects the first one.
      const expectedRow = haveRowsJustMoved() && rowBeforeMove ? rowBeforeMove.row : rowAtPointer
      rowBeforeMove = { row: expectedRow, movedAt: performance.now(), pointer: event }
    }
    rowAtPointer = row
    lastPointerPosition = event
  }
  const handlePointerMove = (event: PointerEvent) => {
    lastPointerPosition = event
    if (rowBeforeMove && getPointerDistance(event, rowBeforeMove.pointer) > MAX_CLICK_MOVEMENT)
      rowBeforeMove = null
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
  window.addEventListener('wheel', rememberScrollTime, { ...captureOptions, passive: true })
  window.addEventListener('keydown', rememberScrollTime, captureOptions)
  window.addEventListener('scroll', extendScrollTimeIfRecent, captureOptions)

  return {
    /** Returns null if the rows haven't just moved, or if there was no row before. */
    getRowBeforeMove: () => (haveRowsJustMoved() ? (rowBeforeMove?.row ?? null) : null),
    forgetMove() {
      rowBeforeMove = null
    },
  }
}

const getPointerDistance = (one: PointerPosition, other: PointerPosition) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)
