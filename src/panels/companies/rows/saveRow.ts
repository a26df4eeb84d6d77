import { reportIncompleteField } from '../../../kit/data/reportIncompleteField.ts'
import type { RowKey, Rows, Stored } from './createRows.ts'

/**
 * Saves a row from its table fields, which aren't in a form. Reports invalid numbers first, because
 * the row would only contain the 10 of "10-15".
 */
export function saveRow<Row extends Stored>(rows: Rows<Row>, row: RowKey): void {
  const fields = document.querySelectorAll<HTMLInputElement>(`input[data-row-field^="${row}."]`)
  if (!reportIncompleteField(fields)) void rows.save(row)
}
