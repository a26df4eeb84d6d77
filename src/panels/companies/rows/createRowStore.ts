import { createStore, type StoreApi } from 'zustand/vanilla'
import type { TableSort } from '../../../kit/ui/index.ts'
import { getSortedKeys } from './getSortedKeys.ts'
import {
  getIdOrContent,
  type RowKey,
  type RowListState,
  type RowState,
  type RowRecord,
} from './rowState.ts'
import { dropUnchangedInput, NO_INPUT } from './unsavedInput.ts'

export type RowStore<Row extends RowRecord> = ReturnType<typeof createRowStore<Row>>

/** Holds the state of all rows of an editable list, and changes it. Doesn't send any requests. */
export function createRowStore<Row extends RowRecord>(initialRows: readonly Row[]) {
  let lastKey = 0
  const createRow = (saved: Row, input: Partial<Row> = NO_INPUT): [RowKey, RowState<Row>] => [
    ++lastKey,
    { saved, input, saving: false, removing: false, error: null },
  ]
  const store: StoreApi<RowListState<Row>> = createStore(() => {
    const rows = new Map(initialRows.map((row) => createRow(row)))
    return { keys: [...rows.keys()], rows, sort: null, cacheVersion: 0 }
  })
  const findRow = (rowKey: RowKey) => store.getState().rows.get(rowKey)
  // Selectors that cache their result compute it again when `cacheVersion` changes.
  const setStateAndClearCaches = (changes: Partial<RowListState<Row>>) =>
    store.setState(({ cacheVersion }) => ({ ...changes, cacheVersion: cacheVersion + 1 }))

  let serviceChangeCount = 0

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    findRow,

    addRow(saved: Row, input: Partial<Row>, position: 'first' | 'last'): RowKey {
      const { keys, rows } = store.getState()
      const [key, row] = createRow(saved, input)
      setStateAndClearCaches({
        keys: position === 'first' ? [key, ...keys] : [...keys, key],
        rows: new Map(rows).set(key, row),
      })
      return key
    },

    /** Changes the state of a row. Does nothing if the row was removed in the meantime. */
    updateRow(rowKey: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
      const row = findRow(rowKey)
      if (!row) return
      const changedRow = dropUnchangedInput({ ...row, ...change(row) })
      const rows = new Map(store.getState().rows).set(rowKey, changedRow)
      // Cached results only depend on saved values, so typing doesn't affect them.
      if (changedRow.saved === row.saved) store.setState({ rows })
      else setStateAndClearCaches({ rows })
    },

    removeRow(rowKey: RowKey) {
      const { keys, rows } = store.getState()
      const remainingRows = new Map(rows)
      remainingRows.delete(rowKey)
      setStateAndClearCaches({ keys: keys.filter((key) => key !== rowKey), rows: remainingRows })
    },

    /** Replaces all rows with `rows`, followed by `addedRows`. */
    replaceRows(rows: ReadonlyMap<RowKey, RowState<Row>>, addedRows: readonly Row[]) {
      const allRows = new Map([...rows, ...addedRows.map((row) => createRow(row))])
      setStateAndClearCaches({ keys: [...allRows.keys()], rows: allRows })
    },

    /** Adds those of the loaded rows that aren't in the list yet. */
    appendMissingRows(loadedRows: readonly Row[]) {
      const { keys, rows } = store.getState()
      const existingIds = new Set([...rows.values()].map(({ saved }) => getIdOrContent(saved)))
      const added = loadedRows
        .filter((row) => !existingIds.has(getIdOrContent(row)))
        .map((row) => createRow(row))
      setStateAndClearCaches({
        keys: [...keys, ...added.map(([key]) => key)],
        rows: new Map([...rows, ...added]),
      })
    },

    sortRows(sort: TableSort, numericFields: readonly string[]) {
      setStateAndClearCaches({ sort, keys: getSortedKeys(store.getState(), sort, numericFields) })
    },

    /**
     * Call this whenever the service has saved, deleted or returned rows. A list that was requested
     * before that may lack the change, so its response must be ignored.
     */
    markRequestedListsOutdated() {
      serviceChangeCount++
    },
    /**
     * Returns how often `markRequestedListsOutdated` was called. If the number has increased since a
     * list was requested, the response is outdated.
     */
    getServiceChangeCount: () => serviceChangeCount,
  }
}
