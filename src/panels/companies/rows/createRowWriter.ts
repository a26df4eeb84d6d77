import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createSaveHandler } from '../createSaveHandler.ts'
import type { DuplicatePrevention } from './createDuplicatePrevention.ts'
import type { RowMap } from './createRowMap.ts'
import type { RowsOptions } from './createRowsStore.ts'
import { getCurrentRow, hasNoId, type RowKey, type RowState, type Stored } from './rowState.ts'
import { hasUnsavedInput } from './unsavedInput.ts'

/** Saves and deletes single rows. Each row has its own pending requests and its own error. */
export function createRowWriter<Row extends Stored>(
  options: RowsOptions<Row>,
  rowMap: RowMap<Row>,
  duplicatePrevention: DuplicatePrevention<Row>,
) {
  const { findRow, updateRow, removeRow, countServiceChange } = rowMap
  const saveHandlers = new Map<RowKey, () => Promise<boolean>>()
  /** The last save of each row, so that `deleteRow` can wait for its end. */
  const lastSaves = new Map<RowKey, Promise<boolean>>()
  const pendingRemovals = new Map<RowKey, Promise<boolean>>()
  /** Runs a save, and marks the `input` as being saved. See `setSaveTracker`. */
  let trackSave: Unsaved['trackSave'] = async (work) => work()

  async function saveRow(key: RowKey): Promise<boolean> {
    const row = findRow(key)
    if (!row) return false
    const sentRow = getCurrentRow(row)
    const validationError = options.check(sentRow)
    if (validationError !== null) {
      updateRow(key, () => ({ error: validationError }))
      return false
    }
    updateRow(key, () => ({ error: null, saving: true }))
    const send = () => trackSave(() => options.save(sentRow, key, row.input), row.input)
    try {
      const storedValues = await (sentRow.id ? send() : duplicatePrevention.sendNewRow(send))
      countServiceChange()
      // Keep what the user has typed during the save, in this row or in a second copy of it.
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
    await lastSaves.get(key)
    const row = findRow(key)
    if (!row || hasNoId(row)) {
      removeRow(key)
      return true
    }
    const { deletedIds } = duplicatePrevention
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

  /** Returns the click handler for "Save" in a row. It calls `saveRow`, once at a time. */
  const createRowSaveHandler = (key: RowKey) =>
    createSaveHandler(() => ({
      getUnsavedInput() {
        const row = findRow(key)
        // If the user deletes the row during a save, don't save later changes to it.
        return row && !row.removing && hasUnsavedInput(row) && row.input
      },
      save() {
        const save = saveRow(key)
        lastSaves.set(key, save)
        return save
      },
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

    /** Deletes a row, and returns whether it worked. A second click doesn't delete it again. */
    remove(key: RowKey): Promise<boolean> {
      const removal =
        pendingRemovals.get(key) ?? deleteRow(key).finally(() => pendingRemovals.delete(key))
      pendingRemovals.set(key, removal)
      return removal
    },

    /**
     * Sets the function that runs each save, so that the user isn't warned about unsaved input that
     * is already being saved. It's set later, because the tracker of unsaved input needs the rows.
     */
    setSaveTracker(save: Unsaved['trackSave']) {
      trackSave = save
    },
  }
}

/** Returns the input that the user has typed into a row while `sent` was being saved. */
const getInputSince = <Row extends object>(input: Partial<Row>, sent: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(input).filter(([name, value]) => value !== sent[name as keyof Row]),
  ) as Partial<Row>
