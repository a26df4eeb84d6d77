import { toText } from '../../../lib/read.ts'
import { getCurrentValue, hasMatchingRow, type Rows, type Stored } from './createRowsStore.ts'

/**
 * Throws an error with this message if another row of the list has the same text in the field
 * `name`. Unsaved rows count, too.
 */
export function throwIfDuplicate<Row extends Stored>(
  rows: Rows<Row>,
  name: keyof Row,
  text: string | undefined,
  message: string,
): void {
  const normalizedText = normalizeText(text)
  if (
    hasMatchingRow(
      rows.getState(),
      (row) => normalizeText(getCurrentValue(row, name)) === normalizedText,
    )
  )
    throw new Error(message)
}

const normalizeText = (value: unknown) => toText(value).trim().toLowerCase()
