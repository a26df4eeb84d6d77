import { toText } from '../../../lib/read.ts'
import { getCurrentValue, someRow, type Rows, type Stored } from './createRows.ts'

/** Throws `message` if another row already has this text, saved or not. */
export function refuseDuplicate<Row extends Stored>(
  rows: Rows<Row>,
  name: keyof Row,
  text: string | undefined,
  message: string,
): void {
  const normalizedText = normalize(text)
  if (someRow(rows.getState(), (row) => normalize(getCurrentValue(row, name)) === normalizedText))
    throw new Error(message)
}

const normalize = (value: unknown) => toText(value).trim().toLowerCase()
