import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createSaveHandler } from '../createSaveHandler.ts'
import type { DuplicatePrevention } from './createDuplicatePrevention.ts'
import type { EditableRowsOptions } from './createEditableRows.ts'
import type { RowStore } from './createRowStore.ts'
import { getCurrentRow, hasNoId, type RowKey, type RowRecord, type RowState } from './rowState.ts'
import { hasUnsavedInput } from './unsavedInput.ts'

/**
 * Saves and deletes single rows. Each row has its own pending requests and its own error.
 *
 * If the list is reloaded during the first save of a new row, it could show the row twice. That's
 * why `duplicatePrevention` holds back the unknown rows of the reloaded list until the save has
 * ended. If the response to an earlier save was lost, it merges the second copy into the row.
 */
export function createRowWriter<Row extends RowRecord>(
  options: EditableRowsOptions<Row>,
  rowStore: RowStore<Row>,
  duplicatePrevention: DuplicatePrevention<Row>,
) {
  const { findRow, updateRow, removeRow, countServiceChange } = rowStore
  const saveHandlers = new Map<RowKey, () => Promise<boolean>>()
  /** The last save of each row, so that `deleteRow` can wait for it. */
  const lastSaves = new Map<RowKey, Promise<boolean>>()
  const pendingRemovals = new Map<RowKey, Promise<boolean>>()
  /** See `setSaveTracker`. */
  let trackSave: Unsaved['trackSave'] = async (work) => work()

  /**
   * Returns the click handler for "Save" in a row. If the row is already being saved, later changes
   * are saved right afterwards.
   */
  const createRowSaveHandler = (rowKey: RowKey) =>
    createSaveHandler(() => ({
      getUnsavedInput() {
        const row = findRow(rowKey)
        // If the user deletes the row during a save, don't save later changes to it.
        return row && !row.removing && hasUnsavedInput(row) && row.input
      },
      save() {
        const save = saveRow(rowKey)
        lastSaves.set(rowKey, save)
        return save
      },
      trackQueuedSave: (work) => trackSave(work, findRow(rowKey)?.input),
    }))

  async function saveRow(rowKey: RowKey): Promise<boolean> {
    const row = findRow(rowKey)
    if (!row) return false
    const sentRow = getCurrentRow(row)
    const validationError = options.validate(sentRow)
    if (validationError !== null) {
      updateRow(rowKey, () => ({ error: validationError }))
      return false
    }
    updateRow(rowKey, () => ({ error: null, saving: true }))
    const send = () => trackSave(() => options.save(sentRow, rowKey, row.input), row.input)
    try {
      const isNewRow = !sentRow.id
      const storedValues = await (isNewRow ? duplicatePrevention.sendNewRow(send) : send())
      applySavedValues(rowKey, sentRow, storedValues)
      options.onWrite?.()
      return true
    } catch (failure) {
      showRowError(rowKey, failure, { saving: false })
      return false
    } finally {
      duplicatePrevention.addHeldBackRows()
    }
  }

  /** Updates a row after a save. Keeps what the user has typed since the row was sent. */
  function applySavedValues(rowKey: RowKey, sentRow: Row, storedValues: Partial<Row>) {
    countServiceChange()
    // If the list shows a second copy of the row, the user may have typed into that one.
    const inputOfSecondCopy = duplicatePrevention.removeSecondCopy(rowKey, storedValues.id)
    updateRow(rowKey, ({ input }) => ({
      saved: { ...sentRow, ...storedValues },
      input: { ...inputOfSecondCopy, ...getInputSince(input, sentRow) },
      saving: false,
    }))
  }

  async function deleteRow(rowKey: RowKey): Promise<boolean> {
    updateRow(rowKey, () => ({ removing: true }))
    // If the row is still being created, wait for its id. Without an id, it can't be deleted.
    await lastSaves.get(rowKey)
    const row = findRow(rowKey)
    if (!row || hasNoId(row)) {
      removeRow(rowKey)
      return true
    }
    try {
      await duplicatePrevention.sendDeletion(row.saved.id, () => options.remove(row.saved))
    } catch (failure) {
      showRowError(rowKey, failure, { removing: false })
      return false
    }
    countServiceChange()
    removeRow(rowKey)
    options.onWrite?.()
    return true
  }

  function showRowError(rowKey: RowKey, failure: unknown, finalState: Partial<RowState<Row>>) {
    updateRow(rowKey, () => ({ ...finalState, error: getErrorMessage(failure) }))
    void reloadAfterNotFoundOrConflict(failure)
  }

  return {
    /** Saves a row, and returns whether it worked. Call this whenever the user clicks "Save." */
    save(rowKey: RowKey): Promise<boolean> {
      const handleSave = saveHandlers.get(rowKey) ?? createRowSaveHandler(rowKey)
      saveHandlers.set(rowKey, handleSave)
      return handleSave()
    },

    /** Deletes a row, and returns whether it worked. A second click doesn't delete it again. */
    remove(rowKey: RowKey): Promise<boolean> {
      const removal =
        pendingRemovals.get(rowKey) ??
        deleteRow(rowKey).finally(() => pendingRemovals.delete(rowKey))
      pendingRemovals.set(rowKey, removal)
      return removal
    },

    /**
     * Sets the function that runs each save. It also receives the input that is being saved, so
     * that users who leave aren't asked whether to discard it. It's set later, because it needs the
     * rows.
     */
    setSaveTracker(tracker: Unsaved['trackSave']) {
      trackSave = tracker
    },
  }
}

/** Returns the input that the user has typed into a row while `sentRow` was being saved. */
const getInputSince = <Row extends object>(input: Partial<Row>, sentRow: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(input).filter(([name, value]) => value !== sentRow[name as keyof Row]),
  ) as Partial<Row>
