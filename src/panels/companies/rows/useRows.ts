import { useEffect, useLayoutEffect, useState } from 'react'
import { useUnsaved, useStore } from '../../../kit/data/index.ts'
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

/** The rows of a tab. What is typed into them is asked about before the tab or the panel goes. */
export function useRows<Row extends Stored>(
  options: () => RowsOptions<Row>,
  first: readonly Row[],
): Rows<Row> {
  const [rows] = useState(() => createRows(options(), first))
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
