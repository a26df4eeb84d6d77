import { useEffect, useLayoutEffect, useState } from 'react'
import { useRunWithAlert, useUnsaved, useStore } from '../../../kit/data/index.ts'
import {
  createRows,
  hasTyped,
  type RowKey,
  type Rows,
  type RowsOptions,
  type RowState,
  type RowsState,
  type Stored,
} from './createRows.ts'

/** What a row is called after. */
type Named = Partial<Record<'name' | 'question', string>>

/**
 * The rows of a tab. What is typed into them is asked about before the tab or the panel goes; whoever has
 * left is told which one couldn't be deleted.
 */
export function useRows<Row extends Stored & Named>(
  options: () => RowsOptions<Row>,
  first: readonly Row[],
): Rows<Row> {
  const runWithAlert = useRunWithAlert()
  const [rows] = useState(() => {
    const given = options()
    const remove = (row: Row) =>
      runWithAlert(row.name ?? row.question ?? '', () => given.remove(row))
    return createRows({ ...given, remove }, first)
  })
  const unsaved = useUnsaved(() =>
    [...rows.getState().rows.values()].filter(hasTyped).map(({ typed }) => typed),
  )
  useLayoutEffect(() => rows.saveWith(unsaved.save))
  return rows
}

/** Keeps them with the record: what it says of them now shows below what is typed. */
export function useLatestRows<Row extends Stored>(rows: Rows<Row>, latest: readonly Row[]) {
  useEffect(() => rows.load(latest), [rows, latest])
}

/** Something of all rows; draws again only when that changes. */
export const useRowsState = <Row extends Stored, Part>(
  rows: Rows<Row>,
  read: (state: RowsState<Row>) => Part,
): Part => useStore(rows, read)

/** Something of one row, undefined once that has gone. */
export const useRowState = <Row extends Stored, Part>(
  rows: Rows<Row>,
  key: RowKey,
  read: (row: RowState<Row>) => Part,
): Part | undefined =>
  useStore(rows, (state) => {
    const row = state.rows.get(key)
    return row && read(row)
  })
