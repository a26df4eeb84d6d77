/**
 * Reaction time in milliseconds: users can't react yet to something that has moved under the
 * pointer within this time.
 */
export const REACTION_MS = 300
/** How far the pointer may move during a click, in pixels. */
export const MAX_CLICK_MOVEMENT = 8
const ROWS = 'li:not([aria-hidden]), tr, [data-qv-record]'

/**
 * Remembers where the rows of a panel are, to detect touches that were meant for another row. Call
 * this before an update renders, and the returned function afterwards.
 */
export function trackRowMovementDuringUpdate(panel: Element): () => void {
  const update: RowUpdate = { tops: new WeakMap(), renderedAt: null }
  for (const row of panel.querySelectorAll(ROWS)) update.tops.set(row, getRowTop(row))
  recentUpdates.set(panel, [...getRecentRowUpdates(performance.now(), panel), update])
  return () => {
    update.renderedAt = performance.now()
  }
}

/**
 * Returns whether an update has moved the touched row, either so shortly before the touch that the
 * user can't have noticed, or between the touch and the click.
 */
export function hasRowMovedBeforeTouch(event: Event, touchedAt: number): boolean {
  const row = getRowOfEvent(event)
  // An update of the panel behind a dialog doesn't move the rows in the dialog. If the row is in a
  // dialog, `closest` finds the dialog first, which has no tracked updates.
  const panel = row && (event.target as Element).closest('[data-panel-workspace], dialog')
  if (!panel) return false
  return getRecentRowUpdates(touchedAt, panel).some(({ tops }) => {
    const top = tops.get(row)
    // A row without an earlier position is new, so the user can't have aimed at it.
    return top === undefined || Math.abs(getRowTop(row) - top) > MAX_CLICK_MOVEMENT
  })
}

/** The recent updates of each panel. */
const recentUpdates = new WeakMap<Element, RowUpdate[]>()

interface RowUpdate {
  /** Positions of the rows before the update, in pixels from the top of the viewport. */
  tops: WeakMap<Element, number>
  /** Null if the update hasn't rendered yet. */
  renderedAt: number | null
}

/**
 * Returns the updates of a panel that rendered shortly before `moment`, later, or not yet. There
 * can be several, and each may have moved the rows.
 */
const getRecentRowUpdates = (moment: number, panel: Element) =>
  (recentUpdates.get(panel) ?? []).filter(
    ({ renderedAt }) => renderedAt === null || moment - renderedAt < REACTION_MS,
  )

const getRowTop = (row: Element) => row.getBoundingClientRect().top

/** Returns the row that the event has hit. */
export const getRowOfEvent = ({ target }: Event) =>
  target instanceof Element ? target.closest(ROWS) : null
