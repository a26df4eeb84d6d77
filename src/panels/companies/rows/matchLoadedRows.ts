import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import {
  dropUnchangedInput,
  getIdOrContent,
  hasUnsavedInput,
  type RowKey,
  type RowsState,
  type RowState,
  type Stored,
} from './rowState.ts'

/**
 * Updates the saved values of all rows with a list from the service. Rows that are missing in the
 * list are removed, unless the user is still working on them. `newRows` are those of the list that
 * match none of the existing rows.
 */
export function matchLoadedRows<Row extends Stored>(
  { keys, rows }: RowsState<Row>,
  loadedRows: readonly Row[],
  isIncompleteNewRow: (row: RowState<Row>) => boolean,
) {
  const unmatchedRows = groupByIdOrContent(loadedRows)
  const matchedRows = new Map<RowKey, RowState<Row>>()
  for (const key of keys) {
    const row = rows.get(key)
    if (!row) continue
    // Take the loaded row out of its group, so that only rows without a match remain.
    const saved = unmatchedRows.get(getIdOrContent(row.saved))?.shift()
    if (saved) matchedRows.set(key, updateSavedValues(row, saved))
    else if (isIncompleteNewRow(row) || row.saving || hasUnsavedInput(row))
      matchedRows.set(key, row)
  }
  return { rows: matchedRows, newRows: [...unmatchedRows.values()].flat() }
}

/** Rows without an id are grouped by their content, so several of them can be in one group. */
function groupByIdOrContent<Row extends Stored>(rows: readonly Row[]) {
  const groups = new Map<number | string, Row[]>()
  for (const row of rows) {
    const group = groups.get(getIdOrContent(row))
    if (group) group.push(row)
    else groups.set(getIdOrContent(row), [row])
  }
  return groups
}

/** Returns the same object if nothing has changed, so that the row doesn't re-render. */
const updateSavedValues = <Row extends Stored>(row: RowState<Row>, saved: Row): RowState<Row> =>
  sameJsonContent(saved, row.saved) ? row : dropUnchangedInput({ ...row, saved })
