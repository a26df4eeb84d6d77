import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { createDuplicatePrevention } from './createDuplicatePrevention.ts'
import { createRowMap } from './createRowMap.ts'
import { createRowWriter } from './createRowWriter.ts'
import { getSortedKeys } from './getSortedKeys.ts'
import { matchLoadedRows } from './matchLoadedRows.ts'
import { isNew, type RowKey, type RowState, type Stored } from './rowState.ts'

export interface RowsOptions<Row> {
  blank: () => Row
  /** Returns an error message if a required value of the row is missing, and otherwise null. */
  check: (row: Row) => string | null
  /**
   * Saves a row, and returns the values that the service has stored. For a new row they must
   * include the id. Otherwise, the row still counts as new.
   */
  save: (row: Row, key: RowKey, input: Partial<Row>) => Promise<Partial<Row>>
  /** Question that the user has to confirm before a saved row is deleted. */
  deleteQuestion: string
  remove: (row: Row) => Promise<unknown>
  /** Called after a row was saved or deleted, when the list here is already up to date. */
  onWrite?: () => void
  /** Names of the fields by which rows are sorted as numbers, not as text. */
  numericFields?: readonly (keyof Row & string)[]
}

export type Rows<Row extends Stored> = ReturnType<typeof createRowsStore<Row>>

/**
 * Holds records that are edited as rows of a list and saved one by one. Unsaved input is stored
 * separately from the saved values, so that saving, sorting and reloading never lose it.
 */
export function createRowsStore<Row extends Stored>(
  options: RowsOptions<Row>,
  initialRows: readonly Row[],
) {
  const { blank, check, deleteQuestion, numericFields = [] } = options
  const rowMap = createRowMap(initialRows)
  const { store, findRow, createRow, setStateAndClearCaches, updateRow, removeRow } = rowMap
  const duplicatePrevention = createDuplicatePrevention(rowMap)
  const writer = createRowWriter(options, rowMap, duplicatePrevention)

  /**
   * Returns whether the user is still adding this row and a required value is missing. `isNew`
   * isn't enough to know this, because the service can also return rows without an id. Those are
   * always complete.
   */
  const isIncompleteNewRow = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    find: findRow,

    /** Adds a new row. `values` count as unsaved input, unlike the initial values in `defaults`. */
    add(
      values: Partial<Row> = {},
      position: 'first' | 'last' = 'last',
      defaults: Partial<Row> = {},
    ): RowKey {
      const { keys, rows } = store.getState()
      const [key, row] = createRow({ ...blank(), ...defaults }, values)
      setStateAndClearCaches({
        keys: position === 'first' ? [key, ...keys] : [...keys, key],
        rows: new Map(rows).set(key, row),
      })
      return key
    },

    change: (key: RowKey, values: Partial<Row>) =>
      updateRow(key, ({ input }) => ({ input: { ...input, ...values } })),

    setSaveTracker: writer.setSaveTracker,

    /** Discards the unsaved input of a row. If the row is new, it is removed. */
    discardInput(key: RowKey) {
      const row = findRow(key)
      if (row && isNew(row) && !row.saving) removeRow(key)
      else updateRow(key, () => ({ input: {}, error: null }))
    },

    save: writer.save,

    /** Deletes a row. Asks for confirmation, unless the row was never saved. */
    async remove(key: RowKey): Promise<boolean> {
      const row = findRow(key)
      if (!row) return false
      if ((!isNew(row) || row.saving) && !confirmAction(deleteQuestion)) return false
      return writer.remove(key)
    },

    clearError: (key: RowKey) => updateRow(key, () => ({ error: null })),

    /**
     * Sorts saved rows by their saved values and puts new ones last. Rows aren't sorted again after
     * later changes.
     */
    sort(sort: TableSort) {
      setStateAndClearCaches({ sort, keys: getSortedKeys(store.getState(), sort, numericFields) })
    },

    /**
     * Replaces the saved values of all rows with a list from the service. Rows keep their position
     * and their unsaved input. Rows that a colleague has deleted are removed, unless they have
     * unsaved input. Rows that are new in the list are added at the end.
     */
    load(loadedRows: readonly Row[]) {
      rowMap.countServiceChange()
      const { rows, newRows } = matchLoadedRows(store.getState(), loadedRows, isIncompleteNewRow)
      if (duplicatePrevention.isCreatingRow()) {
        // One of `newRows` may be the row that is being saved.
        duplicatePrevention.holdBackRows(newRows)
      } else {
        for (const row of newRows) rows.set(...createRow(row))
      }
      setStateAndClearCaches({ keys: [...rows.keys()], rows })
    },

    /** Adds rows that the service has imported. Existing rows aren't changed. */
    append: rowMap.appendMissingRows,

    getServiceChangeCount: rowMap.getServiceChangeCount,
  }
}
