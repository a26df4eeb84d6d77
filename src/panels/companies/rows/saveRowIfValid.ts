import { showIncompleteFieldError } from '../../../kit/data/showIncompleteFieldError.ts'
import type { RowKey, RowRecord } from './rowState.ts'
import type { EditableRows } from './createEditableRows.ts'

/**
 * Saves a row of an editable table. If one of the row's fields contains an invalid number such as
 * "10-15", shows an error there instead, because only the 10 would be saved.
 */
export function saveRowIfValid<Row extends RowRecord>(
  rows: EditableRows<Row>,
  rowKey: RowKey,
): void {
  const fields = document.querySelectorAll<HTMLInputElement>(`input[data-row-field^="${rowKey}."]`)
  const hasInvalidField = showIncompleteFieldError(fields)
  if (!hasInvalidField) void rows.save(rowKey)
}
