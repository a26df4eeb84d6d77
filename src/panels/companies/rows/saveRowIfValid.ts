import { showIncompleteFieldError } from '../../../kit/data/showIncompleteFieldError.ts'
import type { RowKey, Stored } from './rowState.ts'
import type { Rows } from './createRowsStore.ts'

/**
 * Saves a row of an editable table. Does nothing if one of the row's fields contains an invalid
 * number such as "10-15", because only the 10 would be saved.
 */
export function saveRowIfValid<Row extends Stored>(rows: Rows<Row>, row: RowKey): void {
  const fields = document.querySelectorAll<HTMLInputElement>(`input[data-row-field^="${row}."]`)
  if (!showIncompleteFieldError(fields)) void rows.save(row)
}
