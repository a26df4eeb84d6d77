import type { RowStore } from './createRowStore.ts'
import { hasMatchingRow, hasNoId, type RowRecord } from './rowState.ts'

/**
 * Prevents a new row from appearing twice if its list is reloaded during its first save:
 *
 * 1. The user saves the new row "Felt". Its id isn't known until the response arrives.
 * 2. The list is reloaded, and contains "Felt" with the id 7 and "Tile" with the id 8. Either of them
 *    could be the new row, so `holdBackDuringFirstSave` keeps both out.
 * 3. The response to the save arrives, with the id 7. `addHeldBackRows` adds "Tile".
 */
export function createHeldBackRows<Row extends RowRecord>(rowStore: RowStore<Row>) {
  let heldBackRows: readonly Row[] = []
  const isSavingNewRow = () =>
    hasMatchingRow(rowStore.getState(), (row) => hasNoId(row) && row.saving)

  return {
    /** Returns the unknown rows of a reloaded list that can be added now: all of them, or none. */
    holdBackDuringFirstSave(unknownRows: readonly Row[]): readonly Row[] {
      if (!isSavingNewRow()) return unknownRows
      heldBackRows = unknownRows
      return []
    },

    /** Call this after each save. Does nothing while another new row is still being saved. */
    addHeldBackRows() {
      if (heldBackRows.length === 0 || isSavingNewRow()) return
      rowStore.markRequestedListsOutdated()
      rowStore.appendMissingRows(heldBackRows)
      heldBackRows = []
    },
  }
}
