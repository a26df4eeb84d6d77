import type { Unsaved } from '../../../kit/data/index.ts'
import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { createHeldBackRows } from './createHeldBackRows.ts'
import { createRowStore } from './createRowStore.ts'
import { createRowWriter, type RowWriter } from './createRowWriter.ts'
import { createSecondCopyHandling } from './createSecondCopyHandling.ts'
import { matchLoadedRows } from './matchLoadedRows.ts'
import { hasNoId, type RowKey, type RowRecord } from './rowState.ts'

export interface EditableRowsOptions<Row> {
  createBlankRow: () => Row
  /** Returns an error message if a required value of the row is missing, and otherwise null. */
  validate: (row: Row) => string | null
  /**
   * Saves a row, and returns the values that the service has stored. For a new row they must
   * include the id. Otherwise, the row still counts as new. `row` already includes the user's
   * `changes`.
   */
  save: (row: Row, rowKey: RowKey, changes: Partial<Row>) => Promise<Partial<Row>>
  /** Question that the user has to confirm before a saved row is deleted. */
  deleteQuestion: string
  remove: (row: Row) => Promise<unknown>
  /** Called after a row was saved or deleted, when the list here is already up to date. */
  onWrite?: () => void
  /** Names of the fields by which rows are sorted as numbers, not as text. */
  numericFields?: readonly (keyof Row & string)[]
}

export type EditableRows<Row extends RowRecord> = ReturnType<typeof createEditableRows<Row>>

/**
 * Holds records that are edited as rows of a list and saved one by one. Unsaved input is stored
 * separately from the saved values, so that saving, sorting and reloading never lose it.
 */
export function createEditableRows<Row extends RowRecord>(
  options: EditableRowsOptions<Row>,
  initialRows: readonly Row[],
) {
  const { createBlankRow, validate, deleteQuestion, numericFields = [] } = options
  const rowStore = createRowStore(initialRows)
  const { findRow, updateRow, removeRow, markRequestedListsOutdated } = rowStore
  const heldBackRows = createHeldBackRows(rowStore)
  const secondCopyHandling = createSecondCopyHandling(rowStore)
  /**
   * Runs each save, so that users who leave aren't asked about input that is being saved.
   * `useEditableRows` replaces this function with its own after each render.
   */
  let trackSave: Unsaved['trackSave'] = async (work) => work()

  /** Each row keeps its writer, which remembers the row's pending requests. */
  const rowWriters = new Map<RowKey, RowWriter>()
  function getRowWriter(rowKey: RowKey): RowWriter {
    const existingWriter = rowWriters.get(rowKey)
    if (existingWriter) return existingWriter
    const rowWriter = createRowWriter(rowKey, {
      rowStore,
      requests: options,
      secondCopyHandling,
      trackSave: (work, input) => trackSave(work, input),
      onSaveEnded: heldBackRows.addHeldBackRows,
    })
    rowWriters.set(rowKey, rowWriter)
    return rowWriter
  }

  return {
    getState: rowStore.getState,
    subscribe: rowStore.subscribe,
    find: findRow,

    /**
     * Adds a new row, and returns its key. `input` counts as unsaved input, `initialValues` don't.
     */
    add: (
      input: Partial<Row> = {},
      position: 'first' | 'last' = 'last',
      initialValues: Partial<Row> = {},
    ): RowKey => rowStore.addRow({ ...createBlankRow(), ...initialValues }, input, position),

    change: (rowKey: RowKey, values: Partial<Row>) =>
      updateRow(rowKey, ({ input }) => ({ input: { ...input, ...values } })),

    changeField: <Name extends keyof Row>(rowKey: RowKey, name: Name, value: Row[Name]) =>
      updateRow(rowKey, ({ input }) => ({ input: { ...input, [name]: value } })),

    /** Discards the unsaved input of a row. If the row is new, it is removed. */
    discardInput(rowKey: RowKey) {
      const row = findRow(rowKey)
      if (row && hasNoId(row) && !row.saving) removeRow(rowKey)
      else updateRow(rowKey, () => ({ input: {}, error: null }))
    },

    /** Saves a row, and returns whether it worked. */
    save: (rowKey: RowKey): Promise<boolean> => getRowWriter(rowKey).save(),
    /** Sets the function that runs each save. It's set later, because it needs the rows. */
    setSaveTracker(tracker: Unsaved['trackSave']) {
      trackSave = tracker
    },

    /** Deletes a row. Asks for confirmation, unless the row was never saved. */
    async remove(rowKey: RowKey): Promise<boolean> {
      const row = findRow(rowKey)
      if (!row) return false
      const mayBeStored = !hasNoId(row) || row.saving
      if (mayBeStored && !confirmAction(deleteQuestion)) return false
      return getRowWriter(rowKey).remove()
    },

    clearError: (rowKey: RowKey) => updateRow(rowKey, () => ({ error: null })),

    /**
     * Sorts saved rows by their saved values and puts new ones last. Rows aren't sorted again after
     * later changes.
     */
    sort: (sort: TableSort) => rowStore.sortRows(sort, numericFields),

    /**
     * Replaces the saved values of all rows with a list from the service. Rows keep their position
     * and their unsaved input. Rows that a colleague has deleted are removed, unless they have
     * unsaved input. Rows that are new in the list are added at the end.
     */
    load(loadedRows: readonly Row[]) {
      markRequestedListsOutdated()
      const { keptRows, unknownRows } = matchLoadedRows(rowStore.getState(), loadedRows, validate)
      const addedRows = heldBackRows.holdBackDuringFirstSave(unknownRows)
      rowStore.replaceRows(keptRows, addedRows)
    },

    /** Adds rows that the service has imported. Existing rows aren't changed. */
    append(importedRows: readonly Row[]) {
      markRequestedListsOutdated()
      rowStore.appendMissingRows(importedRows)
    },

    /**
     * Returns how often the service has saved, deleted or returned rows. If the number has increased
     * since a list was requested, the response is outdated.
     */
    getServiceChangeCount: rowStore.getServiceChangeCount,
  }
}
