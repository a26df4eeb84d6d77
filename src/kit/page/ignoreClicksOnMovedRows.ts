import { logIgnoredEvent } from './logIgnoredEvent.ts'

/**
 * Reaction time in milliseconds: users can't react yet to something that has moved under the
 * pointer within this time.
 */
const REACTION_MS = 300
/** How far the pointer may move during a click, in pixels. */
const MAX_CLICK_MOVEMENT = 8

type PointerPosition = Pick<MouseEvent, 'clientX' | 'clientY'>

const ROWS = 'li:not([aria-hidden]), tr, [data-qv-record]'

/**
 * Ignores a click if a response has moved the rows right before it, for example because an error
 * has appeared above them. The click was meant for the row that was there before. Users expect rows
 * to move after their own clicks and while scrolling, so these moves don't count. For touches, see
 * `trackRowMovementDuringUpdate`.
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
    if (!isPointerStill || performance.now() - scrolledAt < REACTION_MS) previousRow = null
    else if (row !== rowAtPointer) {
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

/**
 * The recent updates of each panel. Each contains the positions of the rows before the update, and
 * the time when the update was rendered.
 */
const recentUpdates = new WeakMap<Element, RowUpdate[]>()

interface RowUpdate {
  tops: WeakMap<Element, number>
  renderedAt: number
}

/**
 * Remembers where the rows of a panel are, to detect touches that were meant for another row. Call
 * this before an update renders, and the returned function afterwards.
 */
export function trackRowMovementDuringUpdate(panel: Element): () => void {
  const update: RowUpdate = { tops: new WeakMap(), renderedAt: Infinity }
  for (const row of panel.querySelectorAll(ROWS)) update.tops.set(row, getRowTop(row))
  recentUpdates.set(panel, [...getRecentRowUpdates(performance.now(), panel), update])
  return () => {
    update.renderedAt = performance.now()
  }
}

/**
 * Returns the updates of a panel that rendered shortly before `moment` or later. There can be
 * several, and each may have moved the rows.
 */
const getRecentRowUpdates = (moment: number, panel: Element) =>
  (recentUpdates.get(panel) ?? []).filter(({ renderedAt }) => moment - renderedAt < REACTION_MS)

/**
 * Whether an update has moved the row so shortly before the touch that the user can't have noticed.
 */
function hasRowMovedBeforeTouch(event: Event, touchedAt: number): boolean {
  const row = getRowOfEvent(event)
  // For a row in a dialog, only check updates of the dialog, and not of the panel from which it was
  // opened. When rows of the panel move, those in the dialog don't.
  const panel = row && (event.target as Element).closest('[data-panel-workspace], dialog')
  if (!panel) return false
  return getRecentRowUpdates(touchedAt, panel).some(({ tops }) => {
    const top = tops.get(row)
    return top === undefined || Math.abs(getRowTop(row) - top) > MAX_CLICK_MOVEMENT
  })
}

const getRowTop = (row: Element) => row.getBoundingClientRect().top

const getRowOfEvent = ({ target }: Event) =>
  target instanceof Element ? target.closest(ROWS) : null

const getPointerDistance = (one: PointerPosition, other: PointerPosition) =>
  Math.hypot(one.clientX - other.clientX, one.clientY - other.clientY)

/**
 * Returns whether two elements are rows of different records. A list that was remounted has new
 * elements for the same rows, so compare their text.
 */
const areDifferentRows = (one: Element, other: Element) =>
  !one.contains(other) && !other.contains(one) && one.textContent !== other.textContent
