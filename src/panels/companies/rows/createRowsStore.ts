import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { createDuplicatePrevention } from './createDuplicatePrevention.ts'
import { createRowMap } from './createRowMap.ts'
import { createRowWriter } from './createRowWriter.ts'
import { matchLoadedRows } from './matchLoadedRows.ts'
import { hasNoId, type RowKey, type RowState, type Stored } from './rowState.ts'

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
  const { store, findRow, updateRow, removeRow, countServiceChange } = rowMap
  const duplicatePrevention = createDuplicatePrevention(rowMap)
  const writer = createRowWriter(options, rowMap, duplicatePrevention)

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    find: findRow,

    /**
     * Adds a new row, and returns its key. `input` counts as unsaved input, unlike the initial values
     * in `defaults`.
     */
    add: (
      input: Partial<Row> = {},
      position: 'first' | 'last' = 'last',
      defaults: Partial<Row> = {},
    ): RowKey => rowMap.addRow({ ...blank(), ...defaults }, input, position),

    change: (key: RowKey, values: Partial<Row>) =>
      updateRow(key, ({ input }) => ({ input: { ...input, ...values } })),

    /** Discards the unsaved input of a row. If the row is new, it is removed. */
    discardInput(key: RowKey) {
      const row = findRow(key)
      if (row && hasNoId(row) && !row.saving) removeRow(key)
      else updateRow(key, () => ({ input: {}, error: null }))
    },

    save: writer.save,
    setSaveTracker: writer.setSaveTracker,

    /** Deletes a row. Asks for confirmation, unless the row was never saved. */
    async remove(key: RowKey): Promise<boolean> {
      const row = findRow(key)
      if (!row) return false
      const mayBeStored = !hasNoId(row) || row.saving
      if (mayBeStored && !confirmAction(deleteQuestion)) return false
      return writer.remove(key)
    },

    clearError: (key: RowKey) => updateRow(key, () => ({ error: null })),

    /**
     * Sorts saved rows by their saved values and puts new ones last. Rows aren't sorted again after
     * later changes.
     */
    sort: (sort: TableSort) => rowMap.sortRows(sort, numericFields),

    /**
     * Replaces the saved values of all rows with a list from the service. Rows keep their position
     * and their unsaved input. Rows that a colleague has deleted are removed, unless they have
     * unsaved input. Rows that are new in the list are added at the end.
     */
    load(loadedRows: readonly Row[]) {
      countServiceChange()
      // Saved rows can have no id either, but they are always complete.
      const isIncompleteNewRow = (row: RowState<Row>) => hasNoId(row) && check(row.saved) !== null
      const { keptRows, unknownRows } = matchLoadedRows(
        store.getState(),
        loadedRows,
        isIncompleteNewRow,
      )
      const addedRows = duplicatePrevention.holdBackDuringFirstSave(unknownRows)
      rowMap.replaceRows(keptRows, addedRows)
    },

    /** Adds rows that the service has imported. Existing rows aren't changed. */
    append(importedRows: readonly Row[]) {
      countServiceChange()
      rowMap.appendMissingRows(importedRows)
    },

    /**
     * Returns how often the service has saved, deleted or returned rows. If the number has increased
     * since a list was requested, the response is outdated.
     */
    getServiceChangeCount: rowMap.getServiceChangeCount,
  }
}
