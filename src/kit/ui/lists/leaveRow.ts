import { lendFocus } from '../../page/focus.ts'
import { bringIntoView } from '../sections/useOpenRequest.ts'
import './leave-row.css'

/** In a table of the kit an entry may have a second line. */
const ROWS = 'li:not([aria-hidden]), .qv-table tbody, tr:not(.qv-table *), [data-qv-record]'
/** What stands in one of these is about no row outside of it. */
const BOXES = 'form, dialog, [popover]'

/**
 * For the sign that a press is at work which takes a record out of its list. From the press on its row isn't
 * shown: were it to go with the answer, the next one would come to lie below a hand that is about to press.
 * When the press has failed, the row is back.
 */
export function leaveRow(sign: Element | null) {
  const row = sign?.closest(`${ROWS}, ${BOXES}`)
  if (!(row instanceof HTMLElement) || row.matches(BOXES)) return undefined
  const hadFocus = row.contains(document.activeElement)
  row.toggleAttribute('data-qv-leaving', true)
  if (hadFocus) focusNext(row)
  return () => {
    // Its list is drawn a turn after the answer.
    setTimeout(() => {
      row.toggleAttribute('data-qv-leaving', false)
      bringIntoView(row.querySelector('[role="alert"]'))
    })
  }
}

/** The next row, or the one before: not its first button, which Enter would press. */
function focusNext(row: HTMLElement) {
  const panel = row.closest('.qv-panel, dialog, [role="dialog"], nav, main')
  const rows = Array.from(panel?.querySelectorAll<HTMLElement>(ROWS) ?? [])
  const at = rows.indexOf(row)
  const next = [...rows.slice(at + 1), ...rows.slice(0, at).toReversed()].find(
    (other) => other.getClientRects().length > 0,
  )
  // Nothing is read out of a table's row but the cell that has the focus.
  if (next) lendFocus(next.querySelector<HTMLElement>(':scope > tr > th') ?? next)
}
