import { toTextOrEmpty } from '../../../lib/read.ts'
import { getCurrentValue, hasMatchingRow, type RowRecord } from './rowState.ts'
import type { EditableRows } from './createEditableRows.ts'

/**
 * Call this before adding a row. Throws an error with this message if the list already has a row
 * with `newText` in the field `fieldName`. Unsaved rows count, too.
 */
export function throwIfDuplicate<Row extends RowRecord>(
  rows: EditableRows<Row>,
  fieldName: keyof Row,
  newText: string | undefined,
  message: string,
): void {
  const normalizedText = normalizeText(newText)
  const isDuplicate = hasMatchingRow(
    rows.getState(),
    (row) => normalizeText(getCurrentValue(row, fieldName)) === normalizedText,
  )
  if (isDuplicate) throw new Error(message)
}

const normalizeText = (value: unknown) => toTextOrEmpty(value).trim().toLowerCase()
