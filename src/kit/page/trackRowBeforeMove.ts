import { getPointerDistance, MAX_CLICK_MOVEMENT, type PointerPosition } from './pointerMovement.ts'
import { getRowOfEvent, REACTION_MS } from './rowMovement.ts'

export interface CaptureOptions {
  capture: true
  signal: AbortSignal
}

/**
 * Remembers the row under the mouse pointer when the rows move while the pointer stays still. For a
 * moment, the user still expects that row there. Rows that move while the user scrolls don't count.
 */
export function trackRowBeforeMove(captureOptions: CaptureOptions) {
  const isScrolling = trackScrolling(captureOptions)
  let lastPointerPosition: PointerPosition = { clientX: -1, clientY: -1 }
  let rowAtPointer: Element | null = null
  /** The last time that the rows have moved under a still pointer. */
  let lastRowMove: {
    /** Null if there was no row under the pointer. */
    rowBefore: Element | null
    movedAt: number
    pointer: PointerPosition
  } | null = null

  const getRecentRowMove = () =>
    lastRowMove && performance.now() - lastRowMove.movedAt < REACTION_MS ? lastRowMove : null

  // Browsers also fire `pointerover` when an element moves under a still pointer.
  const handlePointerOver = (event: PointerEvent) => {
    const previousRow = rowAtPointer
    const isPointerStill =
      event.pointerType === 'mouse' && getPointerDistance(event, lastPointerPosition) === 0
    rowAtPointer = getRowOfEvent(event)
    lastPointerPosition = event
    // Users who move the pointer or scroll expect another row under the pointer.
    if (!isPointerStill || isScrolling()) {
      lastRowMove = null
      return
    }
    if (rowAtPointer === previousRow) return
    // If the rows have moved several times, the user still expects the first one, or none (null) if
    // there was none.
    const previousMove = getRecentRowMove()
    const rowBefore = previousMove ? previousMove.rowBefore : previousRow
    lastRowMove = { rowBefore, movedAt: performance.now(), pointer: event }
  }
  const handlePointerMove = (event: PointerEvent) => {
    lastPointerPosition = event
    if (lastRowMove && getPointerDistance(event, lastRowMove.pointer) > MAX_CLICK_MOVEMENT)
      lastRowMove = null
  }
  window.addEventListener('pointerover', handlePointerOver, captureOptions)
  window.addEventListener('pointermove', handlePointerMove, captureOptions)

  return {
    /**
     * If the rows have just moved, returns the row that was under the pointer before. Otherwise, or
     * if there was none, returns null.
     */
    getRowBeforeMove: () => getRecentRowMove()?.rowBefore ?? null,
    forgetMove() {
      lastRowMove = null
    },
  }
}

/** Returns a function that returns whether the user is scrolling. */
function trackScrolling(captureOptions: CaptureOptions): () => boolean {
  let scrolledAt = -Infinity
  const isScrolling = () => performance.now() - scrolledAt < REACTION_MS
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
  window.addEventListener('wheel', rememberScrollTime, { ...captureOptions, passive: true })
  // Many keys can scroll, such as Page Down, the space bar and the arrow keys.
  window.addEventListener('keydown', rememberScrollTime, captureOptions)
  window.addEventListener('scroll', extendScrollTime, captureOptions)
  return isScrolling
}
