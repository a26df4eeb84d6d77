import type { FocusEvent } from 'react'
import { isFocusLostOrOnFallback } from '../../page/fallbackFocus.ts'
import { getControlsInside, createRecordControlFinder } from '../../page/findRecordControl.ts'

/**
 * Keeps the focus in a list when the focused control is removed, such as a form that closes. Use it
 * for the element that contains the rows: `<tbody {...rowFocusProps}>`. The focus also follows a
 * record to another list if its row has an id: `<Row data-qv-record="task 3" …>`.
 */
export const rowFocusProps = { onFocus: moveFocusWhenControlIsRemoved }

interface RowPosition {
  row: number
  control: number
  /**
   * Number of rows in the list when this position was stored. If it has changed since, `row` is the
   * index of another row.
   */
  rows: number
}

/**
 * For each list, the position of the last button that was replaced by a form. It gets the focus
 * again when the form closes.
 */
const openers = new WeakMap<Element, RowPosition>()
const watchers = new WeakMap<Element, MutationObserver>()

function moveFocusWhenControlIsRemoved({ currentTarget: rows, target }: FocusEvent<HTMLElement>) {
  const position = getControlPositionInRows(target, rows)
  const findMoved = createRecordControlFinder(target)
  const watcher = new MutationObserver(() => {
    if (target.isConnected) return
    watcher.disconnect()
    if (rows.contains(document.activeElement)) openers.set(rows, position)
    else if (isFocusLostOrOnFallback()) (findMoved() ?? findControlToFocus(rows, position))?.focus()
  })
  // When the user returns from another window, the same control gets the focus again, so replace
  // its previous observer.
  watchers.get(target)?.disconnect()
  watchers.set(target, watcher)
  watcher.observe(rows, { childList: true, subtree: true })
  // Some browsers also fire `blur` when the focused element is removed. Only stop watching if the
  // element still exists.
  const stopObservingUnlessControlRemoved = () =>
    queueMicrotask(() => {
      if (target.isConnected) watcher.disconnect()
    })
  target.addEventListener('blur', stopObservingUnlessControlRemoved, { once: true })
}

function findControlToFocus(rows: Element, { row }: RowPosition): HTMLElement | undefined {
  const opener = openers.get(rows)
  openers.delete(rows)
  const isSameRow = opener?.row === row && opener.rows === rows.childElementCount
  const controls = getControlsInside(rows.children[row] ?? rows.lastElementChild)
  return controls[isSameRow ? opener.control : 0] ?? controls[0]
}

function getControlPositionInRows(target: Element, rows: Element): RowPosition {
  const row = Array.from(rows.children).findIndex((child) => child.contains(target))
  const control = getControlsInside(rows.children[row]).indexOf(target as HTMLElement)
  return { row, control, rows: rows.childElementCount }
}
