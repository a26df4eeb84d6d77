import type { RowMap } from './createRowMap.ts'
import { hasMatchingRow, hasNoId, type RowKey, type Stored } from './rowState.ts'

export type DuplicatePrevention<Row extends Stored> = ReturnType<
  typeof createDuplicatePrevention<Row>
>

/**
 * Prevents a new row from appearing twice. Its id is only known after the first save. If the list is
 * reloaded before that, it can already contain the row, which then isn't recognized.
 *
 * - While a new row is being saved, the unknown rows of a reloaded list are held back.
 * - If the response to the first save is lost, the reloaded list adds a second copy of the row. When
 *   the user saves the first copy again, the service repeats its response. This finally returns the
 *   id, so the second copy can be removed.
 */
export function createDuplicatePrevention<Row extends Stored>(rowMap: RowMap<Row>) {
  const { store, removeRow, appendMissingRows, countServiceChange } = rowMap
  let heldBackRows: readonly Row[] = []
  const isSavingNewRow = () => hasMatchingRow(store.getState(), (row) => hasNoId(row) && row.saving)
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

    deletedIds,

    /**
     * Saves a new row by calling `send`. If the service repeats an earlier response, but the user
     * has deleted the row from that response, a second call of `send` creates the row again.
     */
    async sendNewRow(send: () => Promise<Partial<Row>>): Promise<Partial<Row>> {
      const storedValues = await send()
      const isDeleted = storedValues.id !== undefined && deletedIds.has(storedValues.id)
      return isDeleted ? send() : storedValues
    },

    /**
     * Call this when a save has returned the id of a row. Removes the second copy of the row, if
     * there is one, and returns the copy's unsaved input.
     */
    removeSecondCopy(key: RowKey, id: number | undefined): Partial<Row> {
      if (!id) return {}
      for (const [otherKey, { saved, input }] of store.getState().rows)
        if (saved.id === id && otherKey !== key) {
          removeRow(otherKey)
          return input
        }
      return {}
    },
  }
}
