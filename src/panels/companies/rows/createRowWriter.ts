import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createSaveHandler } from '../createSaveHandler.ts'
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

/** Functions of the rows store that are needed to save and delete rows. */
interface RowsAccess<Row extends Stored> extends Pick<
  RowMap<Row>,
  'findRow' | 'updateRow' | 'removeRow'
> {
  /**
   * Removes the second copy of a new row, which appears if the response of its first save was lost.
   * Returns the copy's unsaved input.
   */
  removeDuplicateRow: (key: RowKey, id: number | undefined) => Partial<Row>
  /**
   * Adds the rows of a reloaded list that had to wait, because one of them may have been the new
   * row that was being saved.
   */
  addHeldBackRows: () => void
  /**
   * Called as soon as the service has saved or deleted a row, before the list here is updated.
   * `onWrite` of the options is called afterwards.
   */
  onServiceChange: () => void
}

/** Saves and deletes single rows. Each row has its own pending requests and its own error. */
export function createRowWriter<Row extends Stored>(
  options: RowsOptions<Row>,
  rows: RowsAccess<Row>,
) {
  const { findRow, updateRow } = rows
  const saveHandlers = new Map<RowKey, () => Promise<boolean>>()
  const pendingSaves = new Map<RowKey, Promise<boolean>>()
  const pendingRemovals = new Map<RowKey, Promise<boolean>>()
  /** IDs of the rows that the user has deleted. */
  const deletedIds = new Set<number>()
  let trackSave: Unsaved['save'] = async (work) => work()

  /** Sends a row to the service, and returns the values that were stored. */
  async function sendRow(key: RowKey, sentRow: Row, input: Partial<Row>): Promise<Partial<Row>> {
    const send = () => trackSave(() => options.save(sentRow, key, input), input)
    const storedValues = await send()
    // If an earlier attempt to save this new row has reached the service, a retry returns the row
    // that was created then. If the user has deleted that row in the meantime, send another
    // request, which creates a new one.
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
      rows.onServiceChange()
      const duplicateInput = rows.removeDuplicateRow(key, storedValues.id)
      updateRow(key, ({ input }) => ({
        saved: { ...sentRow, ...storedValues },
        input: { ...duplicateInput, ...getInputSince(input, sentRow) },
        saving: false,
      }))
      options.onWrite?.()
      return true
    } catch (failure) {
      showRowError(key, failure, { saving: false })
      return false
    }
  }

  async function deleteRow(key: RowKey): Promise<boolean> {
    updateRow(key, () => ({ removing: true }))
    // If the row is still being created, wait for its id. Without an id, it can't be deleted.
    await pendingSaves.get(key)
    const row = findRow(key)
    if (!row || isNew(row)) {
      rows.removeRow(key)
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
    rows.onServiceChange()
    rows.removeRow(key)
    options.onWrite?.()
    return true
  }

  function showRowError(key: RowKey, failure: unknown, finalState: Partial<RowState<Row>>) {
    updateRow(key, () => ({ ...finalState, error: getErrorMessage(failure) }))
    void reloadAfterNotFoundOrConflict(failure)
  }

  /**
   * Returns the function that handles clicks on "Save" in a row. If the user clicks again during a
   * save, later changes are saved right after it. `pendingSaves` lets `deleteRow` wait for the save.
   */
  const createRowSaveHandler = (key: RowKey) =>
    createSaveHandler(() => ({
      getUnsavedInput() {
        const row = findRow(key)
        return row && !row.removing && hasUnsavedInput(row) && row.input
      },
      save: () =>
        runOrReusePendingResult(pendingSaves, key, async () => {
          const isSaved = await saveRow(key)
          rows.addHeldBackRows()
          return isSaved
        }),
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
