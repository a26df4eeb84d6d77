import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { createRowMap } from './createRowMap.ts'
import { createRowWriter } from './createRowWriter.ts'
import { getSortedKeys } from './getSortedKeys.ts'
import { matchLoadedRows } from './matchLoadedRows.ts'
import { hasMatchingRow, isNew, type RowKey, type RowState, type Stored } from './rowState.ts'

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
  const { store, findRow, createRow, setState, updateRow, removeRow } = rowMap
  /** Number of saves, deletions and reloads. */
  let serviceChangeCount = 0

  function appendMissingRows(loadedRows: readonly Row[]) {
    serviceChangeCount++
    rowMap.appendMissingRows(loadedRows)
  }

  /**
   * Returns whether the user is still adding this row and a required value is missing. `isNew`
   * isn't enough to know this, because the service can also return rows without an id. Those are
   * always complete.
   */
  const isIncompleteNewRow = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null

  // The id of a new row is only known after its first save. If the list is reloaded before that, it
  // can already contain the new row. The following makes sure that the row doesn't appear twice.

  /**
   * Rows that were new in a reloaded list while the user's new row was being saved. One of them may
   * be that row, so they are only added after the save.
   */
  let heldBackRows: readonly Row[] = []
  const isCreatingRow = () => hasMatchingRow(store.getState(), (row) => isNew(row) && row.saving)

  /** Adds the rows that were held back, unless another new row is still being saved. */
  function addHeldBackRows() {
    if (heldBackRows.length === 0 || isCreatingRow()) return
    appendMissingRows(heldBackRows)
    heldBackRows = []
  }

  /**
   * If the response of the first save was lost, the list shows the new row twice after a reload:
   * with and without its id. Call this when another save has returned the id. Removes the second
   * copy, and returns its unsaved input.
   */
  function removeDuplicateRow(key: RowKey, id: number | undefined): Partial<Row> {
    if (!id) return {}
    for (const [otherKey, { saved, input }] of store.getState().rows)
      if (saved.id === id && otherKey !== key) {
        removeRow(otherKey)
        return input
      }
    return {}
  }

  const writer = createRowWriter(options, {
    findRow,
    updateRow,
    removeRow,
    removeDuplicateRow,
    addHeldBackRows,
    onServiceChange: () => serviceChangeCount++,
  })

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
      setState({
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
      setState({ sort, keys: getSortedKeys(store.getState(), sort, numericFields) })
    },

    /**
     * Replaces the saved values of all rows with a list from the service. Rows keep their position
     * and their unsaved input. Rows that a colleague has deleted are removed, unless they have
     * unsaved input. Rows that are new in the list are added at the end.
     */
    load(loadedRows: readonly Row[]) {
      serviceChangeCount++
      const { rows, newRows } = matchLoadedRows(store.getState(), loadedRows, isIncompleteNewRow)
      if (isCreatingRow()) {
        heldBackRows = newRows
      } else {
        for (const row of newRows) rows.set(...createRow(row))
      }
      setState({ keys: [...rows.keys()], rows })
    },

    /** Adds rows that the service has imported. Existing rows aren't changed. */
    append: appendMissingRows,

    /**
     * Returns the number of saves, deletions and reloads. If it has changed since a list was
     * requested, that list is outdated.
     */
    getServiceChangeCount: () => serviceChangeCount,
  }
}
