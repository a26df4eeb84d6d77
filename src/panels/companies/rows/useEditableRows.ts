import { useEffect, useLayoutEffect, useState } from 'react'
import {
  useRunWithAlertAfterLeaving,
  useUnsavedWorkTracker,
  useStore,
} from '../../../kit/data/index.ts'
import { createRowsStore, type Rows, type RowsOptions } from './createRowsStore.ts'
import type { RowKey, RowState, RowsState, Stored } from './rowState.ts'
import { hasUnsavedInput } from './unsavedInput.ts'

/** The fields that can contain the name of a row. FAQs are named by their question. */
type Named = Partial<Record<'name' | 'question', string>>

/**
 * Creates the store for the rows that a tab of the company editor lists. Asks about unsaved input
 * before the tab or panel closes. If a row can't be deleted and the user has already left, an alert
 * names the row.
 */
export function useEditableRows<Row extends Stored & Named>(
  options: () => RowsOptions<Row>,
  initialRows: readonly Row[],
): Rows<Row> {
  const runWithAlert = useRunWithAlertAfterLeaving()
  const [rows] = useState(() => {
    const rowsOptions = options()
    const removeRow = (row: Row) =>
      runWithAlert(row.name ?? row.question ?? '', () => rowsOptions.remove(row))
    return createRowsStore({ ...rowsOptions, remove: removeRow }, initialRows)
  })
  const unsaved = useUnsavedWorkTracker(() =>
    [...rows.getState().rows.values()].filter(hasUnsavedInput).map(({ input }) => input),
  )
  useLayoutEffect(() => rows.setSaveTracker(unsaved.trackSave))
  return rows
}

/** Updates the rows when the company is reloaded. Unsaved input is kept. */
export function useSyncRows<Row extends Stored>(rows: Rows<Row>, latestRows: readonly Row[]) {
  useEffect(() => rows.load(latestRows), [rows, latestRows])
}

/** Selects a value from all rows. Re-renders only when that value changes. */
export const useRowsState = <Row extends Stored, Part>(
  rows: Rows<Row>,
  read: (state: RowsState<Row>) => Part,
): Part => useStore(rows, read)

/** Selects a value from one row. Returns undefined if the row was removed. */
export const useRowState = <Row extends Stored, Part>(
  rows: Rows<Row>,
  key: RowKey,
  read: (row: RowState<Row>) => Part,
): Part | undefined =>
  useStore(rows, (state) => {
    const row = state.rows.get(key)
    return row && read(row)
  })
