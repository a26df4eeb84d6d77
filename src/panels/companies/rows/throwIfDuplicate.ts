import { toText } from '../../../lib/read.ts'
import { getCurrentValue, hasMatchingRow, type Rows, type Stored } from './createRowsStore.ts'

/** Throws `message` if another row already has this text, saved or not. */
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
