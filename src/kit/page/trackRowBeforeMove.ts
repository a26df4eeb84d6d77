import { getRowOfEvent, MAX_CLICK_MOVEMENT, REACTION_MS } from './rowMovement.ts'

type PointerPosition = Pick<MouseEvent, 'clientX' | 'clientY'>

/**
 * Remembers the row under the mouse pointer when the rows move while the pointer stays still. For a
 * moment, the user still expects that row there. Rows that move while the user scrolls don't count.
 */
export function trackRowBeforeMove(captureOptions: { capture: true; signal: AbortSignal }) {
  let lastPointerPosition: PointerPosition = { clientX: -1, clientY: -1 }
  let rowAtPointer: Element | null = null
  let lastMove: {
    /** Null if there was no row under the pointer. */
    row: Element | null
    movedAt: number
    pointer: PointerPosition
  } | null = null
  let scrolledAt = -Infinity

  const getRecentMove = () =>
    lastMove && performance.now() - lastMove.movedAt < REACTION_MS ? lastMove : null
  const isScrolling = () => performance.now() - scrolledAt < REACTION_MS
  const handlePointerOver = (event: PointerEvent) => {
    const row = getRowOfEvent(event)
    const isPointerStill =
      event.pointerType === 'mouse' && getPointerDistance(event, lastPointerPosition) === 0
    if (!isPointerStill || isScrolling()) lastMove = null
    // The pointer is over another row without having moved, so the rows have moved.
    else if (row !== rowAtPointer) {
      // If the rows have moved several times, the user still expects the first one.
      const recentMove = getRecentMove()
      const expectedRow = recentMove ? recentMove.row : rowAtPointer
      lastMove = { row: expectedRow, movedAt: performance.now(), pointer: event }
    }
    rowAtPointer = row
    lastPointerPosition = event
  }
  const handlePointerMove = (event: PointerEvent) => {
    lastPointerPosition = event
    if (lastMove && getPointerDistance(event, lastMove.pointer) > MAX_CLICK_MOVEMENT)
      lastMove = null
  }
  const rememberScrollTime = () => {
    scrolledAt = performance.now()
  }
  /**
   * Extends the time that counts as scrolling, because the page continues to scroll for a while
   * after the last key or turn of the wheel.
   */
  const extendScrollTime = () => {
    if (isScrolling()) rememberScrollTime()
  }
  window.addEventListener('pointerover', handlePointerOver, captureOptions)
  window.addEventListener('pointermove', handlePointerMove, captureOptions)
  window.addEventListener('wheel', rememberScrollTime, { ...captureOptions, passive: true })
  window.addEventListener('keydown', rememberScrollTime, captureOptions)
  window.addEventListener('scroll', extendScrollTime, captureOptions)

  return {
    /** Returns null if the rows haven't just moved, or if there was no row before. */
    get: () => getRecentMove()?.row ?? null,
    clear() {
      lastMove = null
    },
  }
}

const getPointerDistance = (one: PointerPosition, other: PointerPosition) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)
