import type { RowKey, Rows, Stored } from './createRows.ts'

/**
 * For the fields of a table, which are no form. Of "10-15" the row has only the 10: the browser says at
 * the field that this is no number.
 */
export function saveRow<Row extends Stored>(rows: Rows<Row>, row: RowKey): void {
  const unfinished = document.querySelector<HTMLInputElement>(
    `[data-row-field^="${row}."][data-qv-unfinished]`,
  )
  if (unfinished) unfinished.reportValidity()
  else void rows.save(row)
}
