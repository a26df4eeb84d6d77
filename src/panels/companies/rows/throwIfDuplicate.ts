import { toTextOrEmpty } from '../../../lib/read.ts'
import { getCurrentValue, hasMatchingRow, type Stored } from './rowState.ts'
import type { Rows } from './createRowsStore.ts'

/**
 * Throws an error with this message if another row of the list has the same text in the field
 * `fieldName`. Unsaved rows count, too.
 */
export function throwIfDuplicate<Row extends Stored>(
  rows: Rows<Row>,
  fieldName: keyof Row,
  newText: string | undefined,
  message: string,
): void {
  const normalizedText = normalizeText(newText)
  if (
    hasMatchingRow(
      rows.getState(),
      (row) => normalizeText(getCurrentValue(row, fieldName)) === normalizedText,
    )
  )
    throw new Error(message)
}

const normalizeText = (value: unknown) => toTextOrEmpty(value).trim().toLowerCase()
