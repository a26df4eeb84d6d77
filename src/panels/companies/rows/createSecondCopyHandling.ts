import type { RowStore } from './createRowStore.ts'
import { hasMatchingRow, hasNoId, type RowKey, type RowRecord } from './rowState.ts'

export type DuplicatePrevention<Row extends RowRecord> = ReturnType<
  typeof createDuplicatePrevention<Row>
>

/**
 * Prevents a new row from appearing twice in its list. The app only learns the id of a new row from
 * the response to its first save. A list that is reloaded before that can already contain the row,
 * which then isn't recognized. There are three cases:
 *
 * 1. The save is still pending. `holdBackDuringFirstSave` keeps all unknown rows of the reloaded
 *    list out, and `addHeldBackRows` adds those that are still missing after the save.
 * 2. The response was lost, so the reloaded list has added a second copy of the row. When the user
 *    saves the first copy again, the service repeats the response with the id, and
 *    `removeSecondCopy` removes the second one.
 * 3. As in the second case, but the user has already deleted the second copy. The id in the repeated
 *    response then no longer exists, so `sendNewRow` creates the row again.
 */
export function createDuplicatePrevention<Row extends RowRecord>(rowStore: RowStore<Row>) {
  const { getState, removeRow, appendMissingRows, markRequestedListsOutdated } = rowStore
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
      markRequestedListsOutdated()
      appendMissingRows(heldBackRows)
      heldBackRows = []
    },

    /** Saves a new row by calling `send`, and returns the stored values with the id. */
    async sendNewRow(send: () => Promise<Partial<Row>>): Promise<Partial<Row>> {
      const storedValues = await send()
      const isSecondCopyDeleted = storedValues.id !== undefined && deletedIds.has(storedValues.id)
      if (!isSecondCopyDeleted) return storedValues
      // This is the third case. `send` only repeats a request until it gets a response. It has one
      // now, so calling it again creates a new row.
      return send()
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
