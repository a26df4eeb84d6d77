import { createStore, type StoreApi } from 'zustand/vanilla'
import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { confirmAction } from '../../../kit/page/browserDialogs.ts'
import type { TableSort } from '../../../kit/ui/index.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createSaveHandler, type SaverOptions } from '../createSaveHandler.ts'
import { getSortedKeys } from './getSortedKeys.ts'
import { matchLoadedRows } from './matchLoadedRows.ts'
import {
  dropUnchangedInput,
  getCurrentRow,
  getIdOrContent,
  hasMatchingRow,
  hasUnsavedInput,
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
  question: string
  remove: (row: Row) => Promise<unknown>
  /** Called after each time that a row was saved or deleted. */
  onWrite?: () => void
  /** Names of the fields by which rows are sorted as numbers, not as text. */
  numbers?: readonly (keyof Row & string)[]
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
  const { check, question, onWrite, numbers = [] } = options
  const saveHandlers = new Map<RowKey, () => Promise<boolean>>()
  const pendingSaves = new Map<RowKey, Promise<boolean>>()
  const pendingRemovals = new Map<RowKey, Promise<boolean>>()
  let lastKey = 0
  /** Number of saves, deletions, and reloads. */
  let serviceVersion = 0
  /**
   * Unknown rows that were loaded while a new row was being saved. One of them may be the new row,
   * whose id is only known after the save.
   */
  let unmatchedRows: readonly Row[] = []
  /** IDs of the rows that the user has deleted. */
  const deletedIds = new Set<number>()
  let wrapSave: Unsaved['save'] = async (work) => work()

  const createRowEntry = (saved: Row, input: Partial<Row> = NO_INPUT): [RowKey, RowState<Row>] => [
    ++lastKey,
    { saved, input, saving: false, removing: false, error: null },
  ]
  const store: StoreApi<RowsState<Row>> = createStore(() => {
    const rows = new Map(initialRows.map((row) => createRowEntry(row)))
    return { keys: [...rows.keys()], rows, sort: null, version: 0 }
  })

  const findRow = (key: RowKey) => store.getState().rows.get(key)
  /** Whether a new row is being saved, so that its id isn't known yet. */
  const isCreatingRow = () => hasMatchingRow(store.getState(), (row) => isNew(row) && row.saving)
  /**
   * Returns whether the user is still adding this row and a required value is missing. `isNew`
   * isn't enough to know this, because the service can also return rows without an id. Those are
   * always complete.
   */
  const isIncompleteNewRow = (row: RowState<Row>) => isNew(row) && check(row.saved) !== null
  const updateRowsState = (changes: Partial<RowsState<Row>>) =>
    store.setState(({ version }) => ({ ...changes, version: version + 1 }))

  /** Changes the state of a row. Does nothing if the row was removed in the meantime. */
  function updateRow(key: RowKey, change: (row: RowState<Row>) => Partial<RowState<Row>>) {
    const row = findRow(key)
    if (!row) return
    const changedRow = dropUnchangedInput({ ...row, ...change(row) })
    const rows = new Map(store.getState().rows).set(key, changedRow)
    if (changedRow.saved === row.saved) store.setState({ rows })
    else updateRowsState({ rows })
  }

  function removeRowFromStore(key: RowKey) {
    const { keys, rows } = store.getState()
    const remainingRows = new Map(rows)
    remainingRows.delete(key)
    updateRowsState({ keys: keys.filter((other) => other !== key), rows: remainingRows })
  }

  /**
   * Removes the second copy of a new row, and returns the copy's unsaved input. There are two
   * copies if the response for the new row was lost, and the list was then reloaded. They can be
   * recognized as soon as the new row's id is known.
   */
  function removeDuplicateRowAndGetInput(key: RowKey, id: number | undefined): Partial<Row> {
    for (const [other, { saved, input }] of store.getState().rows)
      if (id && saved.id === id && other !== key) {
        removeRowFromStore(other)
        return input
      }
    return {}
  }

  /** Adds rows that aren't in the list yet. */
  function appendMissingRows(list: readonly Row[]) {
    serviceVersion++
    const { keys, rows } = store.getState()
    const existingIds = new Set([...rows.values()].map(({ saved }) => getIdOrContent(saved)))
    const added = list
      .filter((row) => !existingIds.has(getIdOrContent(row)))
      .map((row) => createRowEntry(row))
    updateRowsState({
      keys: [...keys, ...added.map(([key]) => key)],
      rows: new Map([...rows, ...added]),
    })
  }

  function appendUnmatchedRows() {
    if (unmatchedRows.length === 0) return
    appendMissingRows(unmatchedRows)
    unmatchedRows = []
  }

  async function saveRow(key: RowKey): Promise<boolean> {
    const row = findRow(key)
    if (!row) return false
    const sent = getCurrentRow(row)
    const validationError = check(sent)
    updateRow(key, () => ({ error: validationError, saving: validationError === null }))
    if (validationError !== null) return false
    try {
      let stored = await wrapSave(() => options.save(sent, key, row.input), row.input)
      // If an earlier attempt to save this new row has reached the service, a retry returns the row
      // that was created then. If the user has deleted that row in the meantime, send another
      // request, which creates a new one.
      if (!sent.id && stored.id && deletedIds.has(stored.id))
        stored = await wrapSave(() => options.save(sent, key, row.input), row.input)
      serviceVersion++
      const duplicateInput = removeDuplicateRowAndGetInput(key, stored.id)
      updateRow(key, ({ input }) => ({
        saved: { ...sent, ...stored },
        input: { ...duplicateInput, ...getInputSince(input, sent) },
        saving: false,
      }))
      onWrite?.()
      return true
    } catch (failure) {
      showRowError(key, failure, { saving: false })
      return false
    }
  }

  const getRowSaverOptions = (key: RowKey): SaverOptions => ({
    getUnsavedInput() {
      const row = findRow(key)
      return row && !row.removing && hasUnsavedInput(row) && row.input
    },
    save: () =>
      runOrReusePendingResult(pendingSaves, key, async () => {
        const isSaved = await saveRow(key)
        if (!isCreatingRow()) appendUnmatchedRows()
        return isSaved
      }),
    trackSave: (work) => wrapSave(work, findRow(key)?.input),
  })

  function showRowError(key: RowKey, failure: unknown, finalState: Partial<RowState<Row>>) {
    updateRow(key, () => ({ ...finalState, error: getErrorMessage(failure) }))
    void reloadAfterNotFoundOrConflict(failure)
  }

  async function removeRow(key: RowKey): Promise<boolean> {
    updateRow(key, () => ({ removing: true }))
    // If the row is still being created, wait for its id. Without an id, it can't be deleted.
    await pendingSaves.get(key)
    const row = findRow(key)
    if (row && !isNew(row)) {
      deletedIds.add(row.saved.id)
      try {
        await options.remove(row.saved)
      } catch (failure) {
        deletedIds.delete(row.saved.id)
        showRowError(key, failure, { removing: false })
        return false
      }
      serviceVersion++
    }
    removeRowFromStore(key)
    if (row && !isNew(row)) onWrite?.()
    return true
  }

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
      const [key, row] = createRowEntry({ ...options.blank(), ...defaults }, values)
      updateRowsState({
        keys: position === 'first' ? [key, ...keys] : [...keys, key],
        rows: new Map(rows).set(key, row),
      })
      return key
    },

    change: (key: RowKey, values: Partial<Row>) =>
      updateRow(key, ({ input }) => ({ input: { ...input, ...values } })),

    /**
     * Sets the function through which each save of a row runs. It makes sure that the user isn't
     * warned about unsaved input that is already being saved.
     */
    setSaveWrapper(save: Unsaved['save']) {
      wrapSave = save
    },

    /** Discards the unsaved input of a row. If the row is new, it is removed. */
    discardInput(key: RowKey) {
      const row = findRow(key)
      if (row && isNew(row) && !row.saving) removeRowFromStore(key)
      else updateRow(key, () => ({ input: {}, error: null }))
    },

    /** Saves a row. Returns whether it worked. */
    save(key: RowKey): Promise<boolean> {
      const handleSave = saveHandlers.get(key) ?? createSaveHandler(() => getRowSaverOptions(key))
      saveHandlers.set(key, handleSave)
      return handleSave()
    },

    /** Deletes a row. Asks for confirmation, unless the row was never saved. */
    async remove(key: RowKey): Promise<boolean> {
      const row = findRow(key)
      if (!row) return false
      if ((!isNew(row) || row.saving) && !confirmAction(question)) return false
      return runOrReusePendingResult(pendingRemovals, key, () => removeRow(key))
    },

    clearError: (key: RowKey) => updateRow(key, () => ({ error: null })),

    /**
     * Sorts saved rows by their saved values and puts new ones last. Rows aren't sorted again after
     * later changes.
     */
    sort(sort: TableSort) {
      updateRowsState({ sort, keys: getSortedKeys(store.getState(), sort, numbers) })
    },

    /**
     * Replaces the saved values of all rows with a list from the service. Rows keep their position
     * and their unsaved input. Rows that a colleague has deleted are removed, unless they have
     * unsaved input. Rows that are new in the list are added at the end.
     */
    load(list: readonly Row[]) {
      serviceVersion++
      const { rows, newRows } = matchLoadedRows(store.getState(), list, isIncompleteNewRow)
      if (isCreatingRow()) unmatchedRows = newRows
      else for (const row of newRows) rows.set(...createRowEntry(row))
      updateRowsState({ keys: [...rows.keys()], rows })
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

function runOrReusePendingResult<Result>(
  pendingRuns: Map<RowKey, Promise<Result>>,
  key: RowKey,
  work: () => Promise<Result>,
): Promise<Result> {
  const pendingResult = pendingRuns.get(key)
  if (pendingResult) return pendingResult
  const result = work().finally(() => pendingRuns.delete(key))
  pendingRuns.set(key, result)
  return result
}

/** Returns the input that the user has typed into a row while `sent` was being saved. */
const getInputSince = <Row extends object>(input: Partial<Row>, sent: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(input).filter(([name, value]) => value !== sent[name as keyof Row]),
  ) as Partial<Row>
