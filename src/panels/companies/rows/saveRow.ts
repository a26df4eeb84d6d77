import { reportIncompleteField } from '../../../kit/data/reportIncompleteField.ts'
import type { RowKey, Rows, Stored } from './createRows.ts'

/** For the fields of a table, which are no form. Of "10-15" the row has only the 10. */
export function saveRow<Row extends Stored>(rows: Rows<Row>, row: RowKey): void {
  const fields = document.querySelectorAll<HTMLInputElement>(`input[data-row-field^="${row}."]`)
  if (!reportIncompleteField(fields)) void rows.save(row)
}
