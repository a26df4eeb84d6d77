import { textOf } from '../../../lib/read.ts'
import { currentValue, someRow, type Rows, type Stored } from './createRows.ts'

/** Throws `message` if another row already has this text, saved or not. */
export function refuseDuplicate<Row extends Stored>(
  rows: Rows<Row>,
  name: keyof Row,
  text: string | undefined,
  message: string,
): void {
  const wanted = plain(text)
  if (someRow(rows.getState(), (row) => plain(currentValue(row, name)) === wanted))
    throw new Error(message)
}

const plain = (value: unknown) => textOf(value).trim().toLowerCase()
