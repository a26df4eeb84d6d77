import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { EditableRowsOptions } from './createEditableRows.ts'
import {
  getIdOrContent,
  hasNoId,
  type RowKey,
  type RowListState,
  type RowState,
  type RowRecord,
} from './rowState.ts'
import { dropUnchangedInput, hasUnsavedInput } from './unsavedInput.ts'

/**
 * Updates the saved values of all rows with a list from the service. Rows that are missing in the
 * list are removed, unless the user is still working on them. `unknownRows` are those of the list
 * that match none of the existing rows.
 */
export function matchLoadedRows<Row extends RowRecord>(
  { keys, rows }: RowListState<Row>,
  loadedRows: readonly Row[],
  validate: EditableRowsOptions<Row>['validate'],
) {
  // Each match is removed from these groups, so that the unknown rows remain.
  const remainingRows = groupByIdOrContent(loadedRows)
  const keptRows = new Map<RowKey, RowState<Row>>()
  for (const key of keys) {
    const row = rows.get(key)
    if (!row) continue
    const loadedRow = takeMatchingRow(remainingRows, row.saved)
    if (loadedRow) keptRows.set(key, updateSavedValues(row, loadedRow))
    else if (isUserEditing(row, validate)) keptRows.set(key, row)
  }
  return { keptRows, unknownRows: [...remainingRows.values()].flat() }
}

type RowGroups<Row> = Map<number | string, Row[]>

/** Rows without an id are grouped by their content, so several of them can be in one group. */
function groupByIdOrContent<Row extends RowRecord>(rows: readonly Row[]) {
  const groups: RowGroups<Row> = new Map()
  for (const row of rows) {
    const group = groups.get(getIdOrContent(row))
    if (group) group.push(row)
    else groups.set(getIdOrContent(row), [row])
  }
  return groups
}

/** Removes the row with the same id or content from its group, and returns it. */
const takeMatchingRow = <Row extends RowRecord>(
  groups: RowGroups<Row>,
  row: Row,
): Row | undefined => groups.get(getIdOrContent(row))?.shift()

/** Returns the same object if nothing has changed, so that the row doesn't re-render. */
const updateSavedValues = <Row extends RowRecord>(row: RowState<Row>, saved: Row): RowState<Row> =>
  sameJsonContent(saved, row.saved) ? row : dropUnchangedInput({ ...row, saved })

function isUserEditing<Row extends RowRecord>(
  row: RowState<Row>,
  validate: EditableRowsOptions<Row>['validate'],
): boolean {
  // The user has added this row, but not typed into it yet. Some saved rows have no id either, but
  // they are always valid.
  const isBlankNewRow = hasNoId(row) && validate(row.saved) !== null
  return isBlankNewRow || hasUnsavedInput(row) || row.saving
}
