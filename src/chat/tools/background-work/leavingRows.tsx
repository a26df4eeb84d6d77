/*
 * Animates tasks as they enter and leave a list. The hook merges each new list with the rows on
 * display, so a removed task keeps its row, marked as leaving, until a timer drops it. The reveal
 * component turns the two marks of a row into an expanding or collapsing wrapper.
 */
import { useEffect, useState, type ReactNode } from 'react'
import { AnimatedCollapse } from '../../../kit/motion/index.ts'
import type { BackgroundWorkItem } from './work.ts'

interface WorkRow {
  item: BackgroundWorkItem
  /** Whether the task was removed from the list and is collapsing. */
  isLeaving: boolean
  /** Whether the task was added to the list and is expanding. */
  isNew: boolean
}

/**
 * Has to last at least as long as the collapse, or the row would vanish halfway.
 */
const LEAVING_MS = 320

/**
 * Returns the current tasks. Tasks that were just removed stay at their position until they have
 * collapsed.
 */
export function useAnimatedWorkRows(items: readonly BackgroundWorkItem[]): readonly WorkRow[] {
  const [rows, setRows] = useState(() => getRowsIncludingRemovedItems([], items))
  const [lastItems, setLastItems] = useState(items)
  // Updates the rows during rendering, so that a removed task doesn't disappear for a moment
  // before an effect could restore it. Lists are compared by identity, so callers must pass the
  // same array until the tasks change. A new array on each render would never settle.
  if (lastItems !== items) {
    setLastItems(items)
    setRows(getRowsIncludingRemovedItems(rows, items))
  }
  useEffect(() => {
    if (!rows.some(({ isLeaving }) => isLeaving)) return undefined
    const timer = setTimeout(
      () => setRows((all) => all.filter(({ isLeaving }) => !isLeaving)),
      LEAVING_MS,
    )
    // If the rows change during the wait, it starts again for all leaving rows.
    return () => clearTimeout(timer)
  }, [rows])
  return rows
}

function getRowsIncludingRemovedItems(
  rows: readonly WorkRow[],
  items: readonly BackgroundWorkItem[],
): WorkRow[] {
  // Nothing is new while there are no rows, so the first tasks appear without expanding. A task
  // that returns while collapsing still has its row, so it isn't new either.
  const isNew = ({ id }: BackgroundWorkItem) =>
    rows.length > 0 && !rows.some(({ item }) => item.id === id)
  const mergedRows = items.map((item) => ({ item, isLeaving: false, isNew: isNew(item) }))
  // Goes through the old rows from the top, so that the indexes of later ones already count the
  // rows put back before them. With rows A, B, C and items A, C, row B returns to index 1.
  for (const [index, row] of rows.entries())
    if (!items.some(({ id }) => id === row.item.id))
      mergedRows.splice(index, 0, { ...row, isLeaving: true })
  return mergedRows
}

interface BackgroundWorkRowRevealProps extends Pick<WorkRow, 'isLeaving' | 'isNew'> {
  children: ReactNode
}

export function BackgroundWorkRowReveal(props: BackgroundWorkRowRevealProps) {
  const { isNew, isLeaving, children } = props
  const [isShown, setShown] = useState(!isNew)
  useEffect(() => {
    // A new row is first rendered closed and opened a frame later, since there would be nothing to
    // animate if it started open.
    const frame = requestAnimationFrame(() => setShown(true))
    return () => cancelAnimationFrame(frame)
  }, [])
  return <AnimatedCollapse open={isShown && !isLeaving}>{children}</AnimatedCollapse>
}
