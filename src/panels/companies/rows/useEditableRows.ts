import { useEffect, useLayoutEffect, useState } from 'react'
import {
  useRunWithAlertAfterLeaving,
  useUnsavedWorkTracker,
  useStore,
} from '../../../kit/data/index.ts'
import {
  createEditableRows,
  type EditableRows,
  type EditableRowsOptions,
} from './createEditableRows.ts'
import type { RowKey, RowState, RowListState, RowRecord } from './rowState.ts'
import { hasUnsavedInput } from './unsavedInput.ts'

/** The fields that can contain the name of a row. FAQs are named by their question. */
type Named = Partial<Record<'name' | 'question', string>>

/**
 * Creates the store for the rows that a tab of the company editor lists, and updates them when the
 * company is reloaded. Unsaved input is kept.
 */
export function useEditableRows<Row extends RowRecord & Named>(
  createOptions: () => EditableRowsOptions<Row>,
  latestRows: readonly Row[],
): EditableRows<Row> {
  const rows = useEditableRowsWithoutReload(createOptions, latestRows)
  useEffect(() => rows.load(latestRows), [rows, latestRows])
  return rows
}

/**
 * The same for tabs that update the rows themselves. Asks about unsaved input before the tab or
 * panel closes. If a row can't be deleted and the user has already left, an alert names the row.
 */
export function useEditableRowsWithoutReload<Row extends RowRecord & Named>(
  createOptions: () => EditableRowsOptions<Row>,
  initialRows: readonly Row[],
): EditableRows<Row> {
  const runWithAlert = useRunWithAlertAfterLeaving()
  const [rows] = useState(() => {
    const options = createOptions()
    const removeOrAlertAfterLeaving = (row: Row) =>
      runWithAlert(row.name ?? row.question ?? '', () => options.remove(row))
    return createEditableRows({ ...options, remove: removeOrAlertAfterLeaving }, initialRows)
  })
  const unsaved = useUnsavedWorkTracker(() =>
    [...rows.getState().rows.values()].filter(hasUnsavedInput).map(({ input }) => input),
  )
  // The rows run each save with `trackSave`, so that users who leave in the meantime aren't asked
  // about input that is being saved. It's a different function after each render, so set it again.
  useLayoutEffect(() => rows.setSaveTracker(unsaved.trackSave))
  return rows
}

/** Selects a value from all rows. Re-renders only when that value changes. */
export const useRowListState = <Row extends RowRecord, Part>(
  rows: EditableRows<Row>,
  select: (state: RowListState<Row>) => Part,
): Part => useStore(rows, select)

/** Selects a value from one row. Returns undefined if the row was removed. */
export const useRowState = <Row extends RowRecord, Part>(
  rows: EditableRows<Row>,
  rowKey: RowKey,
  select: (row: RowState<Row>) => Part,
): Part | undefined =>
  useStore(rows, (state) => {
    const row = state.rows.get(rowKey)
    return row && select(row)
  })
