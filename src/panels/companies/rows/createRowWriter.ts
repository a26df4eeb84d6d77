import type { Unsaved } from '../../../kit/data/index.ts'
import { reloadAfterNotFoundOrConflict } from '../../../kit/data/shownLists.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { createSaveHandler } from '../createSaveHandler.ts'
import type { EditableRowsOptions } from './createEditableRows.ts'
import type { RowStore } from './createRowStore.ts'
import type { SecondCopyHandling } from './createSecondCopyHandling.ts'
import { getCurrentRow, hasNoId, type RowKey, type RowRecord, type RowState } from './rowState.ts'
import { hasUnsavedInput } from './unsavedInput.ts'

interface RowWriterOptions<Row extends RowRecord> {
  rowStore: RowStore<Row>
  requests: Pick<EditableRowsOptions<Row>, 'validate' | 'save' | 'remove' | 'onWrite'>
  /** Handles new rows that are listed twice after a lost response. */
  secondCopyHandling: SecondCopyHandling<Row>
  /**
   * Runs each save. It also receives the input that is being saved, so that users who leave aren't
   * asked whether to discard it.
   */
  trackSave: Unsaved['trackSave']
  /** Called after each save, even if it has failed. */
  onSaveEnded: () => void
}

export type RowWriter = ReturnType<typeof createRowWriter>

/**
 * Saves and deletes the row with this key. Errors are displayed in the row. `save` and `remove`
 * return whether they worked.
 */
export function createRowWriter<Row extends RowRecord>(
  rowKey: RowKey,
  { rowStore, requests, secondCopyHandling, trackSave, onSaveEnded }: RowWriterOptions<Row>,
) {
  const { markRequestedListsOutdated } = rowStore
  const findRow = () => rowStore.findRow(rowKey)
  const updateRow = (change: (row: RowState<Row>) => Partial<RowState<Row>>) =>
    rowStore.updateRow(rowKey, change)

  let lastSave: Promise<boolean> | null = null
  let pendingRemoval: Promise<boolean> | null = null

  /** Saves the row. If the user clicks again during a save, newer changes are saved after it. */
  const handleSaveClick = createSaveHandler(() => ({
    getUnsavedInput() {
      const row = findRow()
      // If the user deletes the row during a save, don't save later changes to it.
      return row && !row.removing && hasUnsavedInput(row) && row.input
    },
    save() {
      lastSave = saveRow()
      return lastSave
    },
    // `saveRow` only tracks a save once it has started. This also tracks it while it's waiting.
    trackQueuedSave: (work) => trackSave(work, findRow()?.input),
  }))

  async function saveRow(): Promise<boolean> {
    const row = findRow()
    if (!row) return false
    const sentRow = getCurrentRow(row)
    const validationError = requests.validate(sentRow)
    if (validationError !== null) {
      updateRow(() => ({ error: validationError }))
      return false
    }
    updateRow(() => ({ error: null, saving: true }))
    const send = () => trackSave(() => requests.save(sentRow, rowKey, row.input), row.input)
    try {
      const isNewRow = !sentRow.id
      const storedValues = await (isNewRow ? secondCopyHandling.sendNewRow(send) : send())
      applySavedValues(sentRow, storedValues)
      requests.onWrite?.()
      return true
    } catch (failure) {
      showError(failure, { saving: false })
      return false
    } finally {
      onSaveEnded()
    }
  }

  /** Updates the row after a save. Keeps what the user has typed since the row was sent. */
  function applySavedValues(sentRow: Row, storedValues: Partial<Row>) {
    markRequestedListsOutdated()
    // If the list shows a second copy of the row, the user may have typed into that one.
    const inputOfSecondCopy = secondCopyHandling.removeSecondCopy(rowKey, storedValues.id)
    updateRow(({ input }) => ({
      saved: { ...sentRow, ...storedValues },
      input: { ...inputOfSecondCopy, ...getInputSince(input, sentRow) },
      saving: false,
    }))
  }

  async function deleteRow(): Promise<boolean> {
    updateRow(() => ({ removing: true }))
    // If the row is still being created, wait for its id. Without an id, it can't be deleted.
    await lastSave
    const row = findRow()
    if (!row || hasNoId(row)) {
      rowStore.removeRow(rowKey)
      return true
    }
    try {
      await secondCopyHandling.sendDeletion(row.saved.id, () => requests.remove(row.saved))
    } catch (failure) {
      showError(failure, { removing: false })
      return false
    }
    markRequestedListsOutdated()
    rowStore.removeRow(rowKey)
    requests.onWrite?.()
    return true
  }

  function showError(failure: unknown, finalState: Partial<RowState<Row>>) {
    updateRow(() => ({ ...finalState, error: getErrorMessage(failure) }))
    void reloadAfterNotFoundOrConflict(failure)
  }

  return {
    /** Call this whenever the user clicks "Save." */
    save: handleSaveClick,
    /** A second click doesn't delete the row again. */
    remove(): Promise<boolean> {
      pendingRemoval ??= deleteRow().finally(() => (pendingRemoval = null))
      return pendingRemoval
    },
  }
}

/** Returns the input that the user has typed into a row while `sentRow` was being saved. */
const getInputSince = <Row extends object>(input: Partial<Row>, sentRow: Row): Partial<Row> =>
  Object.fromEntries(
    Object.entries(input).filter(([name, value]) => value !== sentRow[name as keyof Row]),
  ) as Partial<Row>
