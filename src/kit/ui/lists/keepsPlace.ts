import type { FocusEvent } from 'react'

/**
 * For what holds the rows: `<tbody {...keepsPlace}>`. When what has the focus goes away, whoever
 * works by keyboard goes on in the same row, or in the one that takes its place. After a form that
 * stood in the row that is at the button which had opened it.
 */
export const keepsPlace = { onFocus: keepPlace }

interface Place {
  row: number
  control: number
  /** How many rows there are: one more or less, and the same place is another row. */
  rows: number
}

const CONTROLS = 'a[href], button, input, select, textarea, summary'

/** The buttons that have given way to a form, each in its list. */
const openers = new WeakMap<Element, Place>()

function keepPlace({ currentTarget: rows, target }: FocusEvent<HTMLElement>) {
  const place = placeOf(target, rows)
  const watcher = new MutationObserver(() => {
    if (target.isConnected) return
    watcher.disconnect()
    if (rows.contains(document.activeElement)) openers.set(rows, place)
    else if (document.activeElement === document.body) goOn(rows, place)
  })
  watcher.observe(rows, { childList: true, subtree: true })
  // Some browsers also say so of what is being removed.
  const leave = () => queueMicrotask(() => target.isConnected && watcher.disconnect())
  target.addEventListener('blur', leave, { once: true })
}

function goOn(rows: Element, { row }: Place) {
  const opener = openers.get(rows)
  openers.delete(rows)
  const isSameRow = opener?.row === row && opener.rows === rows.childElementCount
  const controls = controlsOf(rows.children[row] ?? rows.lastElementChild)
  const next = controls[isSameRow ? opener.control : 0] ?? controls[0]
  next?.focus()
}

function placeOf(target: Element, rows: Element): Place {
  const row = Array.from(rows.children).findIndex((child) => child.contains(target))
  const control = controlsOf(rows.children[row]).indexOf(target as HTMLElement)
  return { row, control, rows: rows.childElementCount }
}

const controlsOf = (row: Element | null | undefined) =>
  Array.from(row?.querySelectorAll<HTMLElement>(CONTROLS) ?? [])
