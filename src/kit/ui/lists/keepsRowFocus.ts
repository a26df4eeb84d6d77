import type { FocusEvent } from 'react'
import { isFocusFree } from '../../page/keepFocus.ts'
import { controlsOf, trackInRecord } from '../../page/trackInRecord.ts'

/**
 * For what holds the rows: `<tbody {...keepsRowFocus}>`. When what has the focus goes away, whoever
 * works by keyboard goes on in the same row, or in the one that takes its place. After a form that
 * stood in the row that is at the button which had opened it. With a record that moves to another
 * list the focus moves along, if its row says which one it is: `<Row data-qv-record="task 3" …>`.
 */
export const keepsRowFocus = { onFocus: keepPlace }

interface Place {
  row: number
  control: number
  /** How many rows there are: one more or less, and the same place is another row. */
  rows: number
}

/** The buttons that have given way to a form, each in its list. */
const openers = new WeakMap<Element, Place>()
const watchers = new WeakMap<Element, MutationObserver>()

function keepPlace({ currentTarget: rows, target }: FocusEvent<HTMLElement>) {
  const place = placeOf(target, rows)
  const moved = trackInRecord(target)
  const watcher = new MutationObserver(() => {
    if (target.isConnected) return
    watcher.disconnect()
    if (rows.contains(document.activeElement)) openers.set(rows, place)
    else if (isFocusFree()) (moved() ?? nextIn(rows, place))?.focus()
  })
  // Whoever comes back from another window has never left it.
  watchers.get(target)?.disconnect()
  watchers.set(target, watcher)
  watcher.observe(rows, { childList: true, subtree: true })
  // Some browsers also say so of what is being removed.
  const leave = () => queueMicrotask(() => target.isConnected && watcher.disconnect())
  target.addEventListener('blur', leave, { once: true })
}

function nextIn(rows: Element, { row }: Place): HTMLElement | undefined {
  const opener = openers.get(rows)
  openers.delete(rows)
  const isSameRow = opener?.row === row && opener.rows === rows.childElementCount
  const controls = controlsOf(rows.children[row] ?? rows.lastElementChild)
  return controls[isSameRow ? opener.control : 0] ?? controls[0]
}

function placeOf(target: Element, rows: Element): Place {
  const row = Array.from(rows.children).findIndex((child) => child.contains(target))
  const control = controlsOf(rows.children[row]).indexOf(target as HTMLElement)
  return { row, control, rows: rows.childElementCount }
}
