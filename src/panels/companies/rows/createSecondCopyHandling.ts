import type { RowStore } from './createRowStore.ts'
import type { RowKey, RowRecord } from './rowState.ts'

export type SecondCopyHandling<Row extends RowRecord> = ReturnType<
  typeof createSecondCopyHandling<Row>
>

/**
 * Handles new rows that are in their list twice, because the response to their first save was lost:
 *
 * 1. The service has stored the new row "Felt" with the id 7, but the response is lost. The row
 *    still has no id here.
 * 2. The list is reloaded, and adds a second copy of "Felt", with the id 7.
 * 3. The user saves the first copy again. This repeats the same request, so the service returns the
 *    id 7 instead of creating another row. `removeSecondCopy` then removes the second copy.
 *
 * If the user has deleted the second copy before step 3, the row 7 no longer exists. `sendNewRow` then
 * creates it again.
 */
export function createSecondCopyHandling<Row extends RowRecord>(rowStore: RowStore<Row>) {
  /** Ids of the rows that the user has deleted, or that are being deleted. */
  const deletedIds = new Set<number>()

  return {
    /** Saves a new row by calling `send`, and returns the stored values with the id. */
    async sendNewRow(send: () => Promise<Partial<Row>>): Promise<Partial<Row>> {
      const storedValues = await send()
      const isDeleted = storedValues.id !== undefined && deletedIds.has(storedValues.id)
      // `send` only repeats a request until there is a response. Now there is one, so calling it again
      // creates a new row.
      return isDeleted ? send() : storedValues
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
      for (const [otherKey, { saved, input }] of rowStore.getState().rows)
        if (saved.id === id && otherKey !== rowKey) {
          rowStore.removeRow(otherKey)
          return input
        }
      return {}
    },
  }
}
