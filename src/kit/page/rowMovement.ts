import { MAX_CLICK_MOVEMENT } from './pointerMovement.ts'

// If a response moves the rows of a list right before a tap, the tap hits another row than intended.
// This file detects that. `trackRowBeforeMove.ts` does the same for the mouse.

/**
 * Reaction time in milliseconds: users can't react yet to something that has moved under the
 * pointer within this time.
 */
export const REACTION_MS = 300

const ROWS = 'li:not([aria-hidden]), tr, [data-qv-record]'

interface RowUpdate {
  /** Positions of the rows before the update, in pixels from the top of the viewport. */
  tops: WeakMap<Element, number>
  /** Null if the update hasn't rendered yet. */
  renderedAt: number | null
}

/** The latest updates of each panel. Each of them may have moved the rows. */
const updatesByPanel = new WeakMap<Element, readonly RowUpdate[]>()

/**
 * Returns whether an update has moved the touched row, either so shortly before the touch that the
 * user can't have noticed, or between the touch and the click.
 */
export function hasRowMovedUnnoticed(event: Event, touchedAt: number): boolean {
  const row = getRowOfEvent(event)
  // Updates of a panel don't move the rows in a dialog in front of it. For these rows, `closest`
  // returns the dialog, which has no updates of its own.
  const panelOrDialog = row && (event.target as Element).closest('[data-panel-workspace], dialog')
  if (!panelOrDialog) return false
  return getUnnoticedUpdates(panelOrDialog, touchedAt).some(({ tops }) => {
    const top = tops.get(row)
    // A row without an earlier position is new, so the user can't have aimed at it.
    return top === undefined || Math.abs(getRowTop(row) - top) > MAX_CLICK_MOVEMENT
  })
}

/**
 * Remembers where the rows of a panel are before an update moves them. Call this before the update
 * renders, and the returned function afterwards.
 */
export function trackRowMovementDuringUpdate(panel: Element): () => void {
  const update: RowUpdate = { tops: new WeakMap(), renderedAt: null }
  for (const row of panel.querySelectorAll(ROWS)) update.tops.set(row, getRowTop(row))
  // Forget the updates that the user has noticed by now. They don't matter for any later touch.
  updatesByPanel.set(panel, [...getUnnoticedUpdates(panel, performance.now()), update])
  return () => {
    update.renderedAt = performance.now()
  }
}

/**
 * Returns the updates that a user who touches the screen at `touchedAt` can't have noticed. This
 * includes updates after the touch (with a negative difference), because the click only follows when
 * the finger is lifted.
 */
const getUnnoticedUpdates = (panel: Element, touchedAt: number) =>
  (updatesByPanel.get(panel) ?? []).filter(
    ({ renderedAt }) => renderedAt === null || touchedAt - renderedAt < REACTION_MS,
  )

const getRowTop = (row: Element) => row.getBoundingClientRect().top

/** Returns the row that the event has hit. */
export const getRowOfEvent = ({ target }: Event) =>
  target instanceof Element ? target.closest(ROWS) : null
