import { createStore, type StoreApi } from 'zustand/vanilla'
import {
  dropUnchangedInput,
  getIdOrContent,
  NO_INPUT,
  type RowKey,
  type RowsState,
  type RowState,
  type Stored,
} from './rowState.ts'

export type RowMap<Row extends Stored> = ReturnType<typeof createRowMap<Row>>

/** Holds the state of all rows of an editable list, and changes it. Doesn't send any requests. */
export function createRowMap<Row extends Stored>(initialRows: readonly Row[]) {
  let lastKey = 0
  const createRow = (saved: Row, input: Partial<Row> = NO_INPUT): [RowKey, RowState<Row>] => [
    ++lastKey,
    { saved, input, saving: false, removing: false, error: null },
  ]
  const store: StoreApi<RowsState<Row>> = createStore(() => {
    const rows = new Map(initialRows.map((row) => createRow(row)))
    return { keys: [...rows.keys()], rows, sort: null, cacheVersion: 0 }
  })

  const findRow = (key: RowKey) => store.getState().rows.get(key)

  /** Selectors cache results until `cacheVersion` changes. */
  const setStateAndClearCaches = (changes: Partial<RowsState<Row>>) =>
    store.setState(({ cacheVersion }) => ({ ...changes, cacheVersion: cacheVersion + 1 }))

  /** Number of times that the service has saved, deleted or returned rows. */
  let serviceChangeCount = 0
  const countServiceChange = () => {
    serviceChangeCount++
  }

  return {
    store,
    findRow,
    createRow,
    setStateAndClearCaches,

    /** Call this as soon as the service has saved, deleted or returned rows. */
    countServiceChange,
    /**
     * Returns a number that changes whenever the service has saved, deleted or returned rows. If it
     * has changed since a list was requested, that list is outdated.
     */
    getServiceChangeCount: () => serviceChangeCount,

    /** Changes the state of a row. Does nothing if the row was removed in the meantime. */
    updateRow(key: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
      const row = findRow(key)
      if (!row) return
      const changedRow = dropUnchangedInput({ ...row, ...change(row) })
      const rows = new Map(store.getState().rows).set(key, changedRow)
      // Selectors only cache results that depend on saved values, so typing doesn't affect them.
      if (changedRow.saved === row.saved) store.setState({ rows })
      else setStateAndClearCaches({ rows })
    },

    removeRow(key: RowKey) {
      const { keys, rows } = store.getState()
      const remainingRows = new Map(rows)
      remainingRows.delete(key)
      setStateAndClearCaches({ keys: keys.filter((other) => other !== key), rows: remainingRows })
    },

    /** Adds those of the loaded rows that aren't in the list yet. */
    appendMissingRows(loadedRows: readonly Row[]) {
      countServiceChange()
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
  }
}
