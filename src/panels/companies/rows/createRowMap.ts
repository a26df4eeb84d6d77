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

  /** Also tells selectors that their cached results are outdated. */
  const setState = (changes: Partial<RowsState<Row>>) =>
    store.setState(({ cacheVersion }) => ({ ...changes, cacheVersion: cacheVersion + 1 }))

  return {
    store,
    findRow,
    createRow,
    setState,

    /** Changes the state of a row. Does nothing if the row was removed in the meantime. */
    updateRow(key: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
      const row = findRow(key)
      if (!row) return
      const changedRow = dropUnchangedInput({ ...row, ...change(row) })
      const rows = new Map(store.getState().rows).set(key, changedRow)
      // Selectors only cache results that depend on saved values, so typing doesn't affect them.
      if (changedRow.saved === row.saved) store.setState({ rows })
      else setState({ rows })
    },

    removeRow(key: RowKey) {
      const { keys, rows } = store.getState()
      const remainingRows = new Map(rows)
      remainingRows.delete(key)
      setState({ keys: keys.filter((other) => other !== key), rows: remainingRows })
    },

    /** Adds those of the loaded rows that aren't in the list yet. */
    appendMissingRows(loadedRows: readonly Row[]) {
      const { keys, rows } = store.getState()
      const existingIds = new Set([...rows.values()].map(({ saved }) => getIdOrContent(saved)))
      const added = loadedRows
        .filter((row) => !existingIds.has(getIdOrContent(row)))
        .map((row) => createRow(row))
      setState({
        keys: [...keys, ...added.map(([key]) => key)],
        rows: new Map([...rows, ...added]),
      })
    },
  }
}
