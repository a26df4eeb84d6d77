import type { RowStore } from './createRowStore.ts'
import { hasMatchingRow, hasNoId, type RowKey, type RowRecord } from './rowState.ts'

export type DuplicatePrevention<Row extends RowRecord> = ReturnType<
  typeof createDuplicatePrevention<Row>
>

/**
 * Prevents a new row from appearing twice. Its id is only known after the first save. If the list is
 * reloaded before that, it can already contain the row, which then isn't recognized.
 *
 * While a new row is being saved, the unknown rows of a reloaded list are therefore held back.
 *
 * If the response to the first save is lost, a second copy can appear, but it's removed later:
 * 1. The row is stored, but the app doesn't know its id.
 * 2. The reloaded list adds a second copy of the row, with the id.
 * 3. The user saves the first copy again. The service repeats its response, which contains the id.
 * 4. Both copies now have the same id, so `removeSecondCopy` removes the second one.
 */
export function createDuplicatePrevention<Row extends RowRecord>(rowStore: RowStore<Row>) {
  const { getState, removeRow, appendMissingRows, countServiceChange } = rowStore
  let heldBackRows: readonly Row[] = []
  const isSavingNewRow = () => hasMatchingRow(getState(), (row) => hasNoId(row) && row.saving)
  /** Ids of the rows that the user has deleted, or that are being deleted. */
  const deletedIds = new Set<number>()

  return {
    /**
     * Returns the unknown rows of a reloaded list that can be added now. While a new row is being
     * saved, that's none of them, and `addHeldBackRows` adds them later.
     */
    holdBackDuringFirstSave(unknownRows: readonly Row[]): readonly Row[] {
      if (!isSavingNewRow()) return unknownRows
      heldBackRows = unknownRows
      return []
    },

    /** Adds the rows that were held back, unless another new row is still being saved. */
    addHeldBackRows() {
      if (heldBackRows.length === 0 || isSavingNewRow()) return
      countServiceChange()
      appendMissingRows(heldBackRows)
      heldBackRows = []
    },

    /** Saves a new row by calling `send`. */
    async sendNewRow(send: () => Promise<Partial<Row>>): Promise<Partial<Row>> {
      const storedValues = await send()
      // If the user has deleted the second copy after step 2, the repeated response contains the id
      // of a deleted row.
      const isResponseOfDeletedRow =
        storedValues.id !== undefined && deletedIds.has(storedValues.id)
      // The same request now counts as a new one, so sending it again creates the row.
      return isResponseOfDeletedRow ? send() : storedValues
    },

    /** Deletes the row with this id by calling `send`, and remembers the id for `sendNewRow`. */
    async sendDeletion(id: number, send: () => Promise<unknown>): Promise<void> {
      deletedIds.add(id)
      try {
        await send()
      } catch (failure) {
        deletedIds.delete(id)
        throw failure
      }
    },

    /**
     * Call this when a save has returned the id of a row. Removes the second copy of the row, if
     * there is one, and returns the copy's unsaved input.
     */
    removeSecondCopy(rowKey: RowKey, id: number | undefined): Partial<Row> {
      if (!id) return {}
      for (const [otherKey, { saved, input }] of getState().rows)
        if (saved.id === id && otherKey !== rowKey) {
          removeRow(otherKey)
          return input
        }
      return {}
    },
  }
}
