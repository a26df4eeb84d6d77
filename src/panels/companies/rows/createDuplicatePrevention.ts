import type { RowMap } from './createRowMap.ts'
import { hasMatchingRow, isNew, type RowKey, type Stored } from './rowState.ts'

export type DuplicatePrevention<Row extends Stored> = ReturnType<
  typeof createDuplicatePrevention<Row>
>

/**
 * Prevents a new row from appearing twice. Its id is only known after the first save. If the list is
 * reloaded before that, it can already contain the row, which then isn't recognized.
 *
 * There are two solutions: while the row is being saved, new rows of a reloaded list are held back.
 * If the response is lost, the second copy of the row is removed when a later save returns the id.
 */
export function createDuplicatePrevention<Row extends Stored>(rowMap: RowMap<Row>) {
  const { store, removeRow, appendMissingRows } = rowMap
  let heldBackRows: readonly Row[] = []
  const isCreatingRow = () => hasMatchingRow(store.getState(), (row) => isNew(row) && row.saving)

  return {
    /** Returns whether a new row is being saved for the first time. */
    isCreatingRow,

    /** Keeps the new rows of a reloaded list for `addHeldBackRows`. */
    holdBackRows(newRows: readonly Row[]) {
      heldBackRows = newRows
    },

    /** Adds the rows that were held back, unless another new row is still being saved. */
    addHeldBackRows() {
      if (heldBackRows.length === 0 || isCreatingRow()) return
      appendMissingRows(heldBackRows)
      heldBackRows = []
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
