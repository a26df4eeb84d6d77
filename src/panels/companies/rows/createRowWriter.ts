import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createSaveHandler } from '../createSaveHandler.ts'
import type { DuplicatePrevention } from './createDuplicatePrevention.ts'
import type { RowMap } from './createRowMap.ts'
import type { RowsOptions } from './createRowsStore.ts'
import {
  getCurrentRow,
  hasUnsavedInput,
  isNew,
  type RowKey,
  type RowState,
  type Stored,
} from './rowState.ts'

/**
 * Saves and deletes single rows. Each row has its own pending requests and its own error.
 *
 * A click on "Save" runs these functions: `save` calls the row's save handler, which queues clicks
 * during a save. The handler calls `saveRow`, which checks the row and updates its state. `saveRow`
 * calls `sendRow`, which sends the request.
 */
export function createRowWriter<Row extends Stored>(
  options: RowsOptions<Row>,
  rowMap: RowMap<Row>,
  duplicatePrevention: DuplicatePrevention<Row>,
) {
  const { findRow, updateRow, removeRow, countServiceChange } = rowMap
  const saveHandlers = new Map<RowKey, () => Promise<boolean>>()
  /** Lets `deleteRow` wait until a row is saved. */
  const pendingSaves = new Map<RowKey, Promise<boolean>>()
  const pendingRemovals = new Map<RowKey, Promise<boolean>>()
  /** IDs of the rows that the user has deleted. */
  const deletedIds = new Set<number>()
  /** Runs each save of a row. `setSaveTracker` replaces it. */
  let trackSave: Unsaved['save'] = async (work) => work()

  /** Sends a row to the service, and returns the values that were stored. */
  async function sendRow(key: RowKey, sentRow: Row, input: Partial<Row>): Promise<Partial<Row>> {
    const send = () => trackSave(() => options.save(sentRow, key, input), input)
    const storedValues = await send()
    // If the response to the first save of a new row was lost, this save has repeated that request
    // and returned the same row. If the user has deleted that row in the meantime, send it once more.
    // A request that got a response isn't repeated, so this creates a new row.
    const isDeletedRow = !sentRow.id && storedValues.id && deletedIds.has(storedValues.id)
    return isDeletedRow ? send() : storedValues
  }

  async function saveRow(key: RowKey): Promise<boolean> {
    const row = findRow(key)
    if (!row) return false
    const sentRow = getCurrentRow(row)
    const validationError = options.check(sentRow)
    updateRow(key, () => ({ error: validationError, saving: validationError === null }))
    if (validationError !== null) return false
    try {
      const storedValues = await sendRow(key, sentRow, row.input)
      countServiceChange()
      const inputOfSecondCopy = duplicatePrevention.removeSecondCopy(key, storedValues.id)
      updateRow(key, ({ input }) => ({
        saved: { ...sentRow, ...storedValues },
        input: { ...inputOfSecondCopy, ...getInputSince(input, sentRow) },
        saving: false,
      }))
      options.onWrite?.()
      return true
    } catch (failure) {
      showRowError(key, failure, { saving: false })
      return false
    } finally {
      duplicatePrevention.addHeldBackRows()
    }
  }

  async function deleteRow(key: RowKey): Promise<boolean> {
    updateRow(key, () => ({ removing: true }))
    // If the row is still being created, wait for its id. Without an id, it can't be deleted.
    await pendingSaves.get(key)
    const row = findRow(key)
    if (!row || isNew(row)) {
      removeRow(key)
      return true
    }
    deletedIds.add(row.saved.id)
    try {
      await options.remove(row.saved)
    } catch (failure) {
      deletedIds.delete(row.saved.id)
      showRowError(key, failure, { removing: false })
      return false
    }
    countServiceChange()
    removeRow(key)
    options.onWrite?.()
    return true
  }

  function showRowError(key: RowKey, failure: unknown, finalState: Partial<RowState<Row>>) {
    updateRow(key, () => ({ ...finalState, error: getErrorMessage(failure) }))
    void reloadAfterNotFoundOrConflict(failure)
  }

  /**
   * Returns the function that handles clicks on "Save" in a row. If the user clicks again during a
   * save, later changes are saved right after it.
   */
  const createRowSaveHandler = (key: RowKey) =>
    createSaveHandler(() => ({
      getUnsavedInput() {
        const row = findRow(key)
        return row && !row.removing && hasUnsavedInput(row) && row.input
      },
      save: () => runOrReusePendingResult(pendingSaves, key, () => saveRow(key)),
      trackQueuedSave: (work) => trackSave(work, findRow(key)?.input),
    }))

  return {
    /**
     * Saves a row, and returns whether it worked. If the row is already being saved, later changes
     * are saved right afterwards.
     */
    save(key: RowKey): Promise<boolean> {
      const handleSave = saveHandlers.get(key) ?? createRowSaveHandler(key)
      saveHandlers.set(key, handleSave)
      return handleSave()
    },

    /** Deletes a row, and returns whether it worked. */
    remove: (key: RowKey): Promise<boolean> =>
      runOrReusePendingResult(pendingRemovals, key, () => deleteRow(key)),

    /**
     * Sets the function through which each save of a row runs. It makes sure that the user isn't
     * warned about unsaved input that is already being saved.
     */
    setSaveTracker(save: Unsaved['save']) {
      trackSave = save
    },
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
