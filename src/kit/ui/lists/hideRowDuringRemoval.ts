import { focusWithTemporaryTabIndex } from '../../page/focus.ts'
import { expandAncestorsAndScroll } from '../sections/useOpenSectionOnRequest.ts'
import './leave-row.css'

/**
 * Selector for the element of a list entry. In the kit's tables, this is the `<tbody>`, because an
 * entry can have a second row.
 */
const ROWS = 'li:not([aria-hidden]), .qv-table tbody, tr:not(.qv-table *), [data-qv-record]'
/**
 * Elements within a row, such as a form, whose buttons don't remove the row. If the spinner is in
 * one of them, the row isn't hidden.
 */
const CONTAINERS = 'form, dialog, [popover]'

/**
 * A ref for the spinner of an action that removes a record from its list. Hides the row
 * immediately: if it disappeared only with the response, the next row could move under the pointer
 * right before a click. If the action fails, the row reappears.
 */
export function hideRowDuringRemoval(spinner: Element | null) {
  const row = spinner?.closest(`${ROWS}, ${CONTAINERS}`)
  if (!(row instanceof HTMLElement) || row.matches(CONTAINERS)) return undefined
  const hadFocus = row.contains(document.activeElement)
  row.toggleAttribute('data-qv-leaving', true)
  if (hadFocus) focusNextOrPreviousRow(row)
  return () => {
    // If the action was successful, the list re-renders without this row. Wait for that, so that
    // the row doesn't reappear for a moment.
    setTimeout(() => {
      row.toggleAttribute('data-qv-leaving', false)
      expandAncestorsAndScroll(row.querySelector('[role="alert"]'))
    })
  }
}

/**
 * Focuses the next visible row of the list, or the previous one if there is none. Doesn't focus the
 * row's first button, because pressing Enter again would click it.
 */
function focusNextOrPreviousRow(row: HTMLElement) {
  const panel = row.closest('.qv-panel, dialog, [role="dialog"], nav, main')
  const rows = Array.from(panel?.querySelectorAll<HTMLElement>(ROWS) ?? [])
  const at = rows.indexOf(row)
  const next = [...rows.slice(at + 1), ...rows.slice(0, at).toReversed()].find(
    (other) => other.getClientRects().length > 0,
  )
  // Focus the row's heading cell instead of the row, because screen readers may not announce the
  // content of a focused row.
  if (next) focusWithTemporaryTabIndex(next.querySelector<HTMLElement>(':scope > tr > th') ?? next)
}
