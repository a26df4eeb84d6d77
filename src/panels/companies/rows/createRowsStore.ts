import { createStore, type StoreApi } from 'zustand/vanilla'
import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { createRowWriter } from './createRowWriter.ts'
import { getSortedKeys } from './getSortedKeys.ts'
import { matchLoadedRows } from './matchLoadedRows.ts'
import {
  dropUnchangedInput,
  getIdOrContent,
  hasMatchingRow,
  isNew,
  NO_INPUT,
  type RowKey,
  type RowsState,
  type RowState,
  type Stored,
} from './rowState.ts'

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
  /** Called after each time that a row was saved or deleted. */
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
  let lastKey = 0
  /** Number of saves, deletions, and reloads. */
  let serviceVersion = 0

  const createRowEntry = (saved: Row, input: Partial<Row> = NO_INPUT): [RowKey, RowState<Row>] => [
    ++lastKey,
    { saved, input, saving: false, removing: false, error: null },
  ]
  const store: StoreApi<RowsState<Row>> = createStore(() => {
    const rows = new Map(initialRows.map((row) => createRowEntry(row)))
    return { keys: [...rows.keys()], rows, sort: null, version: 0 }
  })

  const findRow = (key: RowKey) => store.getState().rows.get(key)
  /**
   * Returns whether the user is still adding this row and a required value is missing. `isNew`
   * isn't enough to know this, because the service can also return rows without an id. Those are
   * always complete.
   */
  const isIncompleteNewRow = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null
  /** Also increments `version`, so that selectors don't use results cached for the previous rows. */
  const updateStateAndVersion = (changes: Partial<RowsState<Row>>) =>
    store.setState(({ version }) => ({ ...changes, version: version + 1 }))

  /** Changes the state of a row. Does nothing if the row was removed in the meantime. */
  function updateRow(key: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
    const row = findRow(key)
    if (!row) return
    const changedRow = dropUnchangedInput({ ...row, ...change(row) })
    const rows = new Map(store.getState().rows).set(key, changedRow)
    if (changedRow.saved === row.saved) store.setState({ rows })
    else updateStateAndVersion({ rows })
  }

  function removeRow(key: RowKey) {
    const { keys, rows } = store.getState()
    const remainingRows = new Map(rows)
    remainingRows.delete(key)
    updateStateAndVersion({ keys: keys.filter((other) => other !== key), rows: remainingRows })
  }

  /** Adds rows that aren't in the list yet. */
  function appendMissingRows(loadedRows: readonly Row[]) {
    serviceVersion++
    const { keys, rows } = store.getState()
    const existingIds = new Set([...rows.values()].map(({ saved }) => getIdOrContent(saved)))
    const added = loadedRows
      .filter((row) => !existingIds.has(getIdOrContent(row)))
      .map((row) => createRowEntry(row))
    updateStateAndVersion({
      keys: [...keys, ...added.map(([key]) => key)],
      rows: new Map([...rows, ...added]),
    })
  }

  // The id of a new row is only known after its first save. If the list is reloaded before that,
  // it can already contain the new row. Two rules make sure that the row doesn't appear twice:
  // 1. While a new row is being saved, rows that are new in a reloaded list are held back.
  // 2. If the response of that save is lost, both copies appear. As soon as another save returns
  //    the id, the second copy is removed.
  let heldBackRows: readonly Row[] = []
  const isCreatingRow = () => hasMatchingRow(store.getState(), (row) => isNew(row) && row.saving)

  /** Adds the rows that were held back, unless another new row is still being saved. */
  function addHeldBackRows() {
    if (heldBackRows.length === 0 || isCreatingRow()) return
    appendMissingRows(heldBackRows)
    heldBackRows = []
  }

  /** Removes the second copy of the row with this key, and returns the copy's unsaved input. */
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
    onServiceChange: () => serviceVersion++,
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
      const [key, row] = createRowEntry({ ...blank(), ...defaults }, values)
      updateStateAndVersion({
        keys: position === 'first' ? [key, ...keys] : [...keys, key],
        rows: new Map(rows).set(key, row),
      })
      return key
    },

    change: (key: RowKey, values: Partial<Row>) =>
      updateRow(key, ({ input }) => ({ input: { ...input, ...values } })),

    setSaveWrapper: writer.setSaveWrapper,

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
      updateStateAndVersion({ sort, keys: getSortedKeys(store.getState(), sort, numericFields) })
    },

    /**
     * Replaces the saved values of all rows with a list from the service. Rows keep their position
     * and their unsaved input. Rows that a colleague has deleted are removed, unless they have
     * unsaved input. Rows that are new in the list are added at the end.
     */
    load(loadedRows: readonly Row[]) {
      serviceVersion++
      const { rows, newRows } = matchLoadedRows(store.getState(), loadedRows, isIncompleteNewRow)
      if (isCreatingRow()) {
        heldBackRows = newRows
      } else {
        for (const row of newRows) rows.set(...createRowEntry(row))
      }
      updateStateAndVersion({ keys: [...rows.keys()], rows })
    },

    /** Adds rows that the service has imported. Existing rows aren't changed. */
    append: appendMissingRows,

    /**
     * Returns a counter of all saves, deletions and reloads. If it has changed since a list was
     * requested, that list is outdated.
     */
    getServiceVersion: () => serviceVersion,
  }
}
