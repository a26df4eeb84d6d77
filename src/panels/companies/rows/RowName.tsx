import type { RowKey, Rows, Stored } from './createRows.ts'
import { useRowState } from './useRows.ts'

export const nameId = (row: RowKey) => `qv-row-${row}`

interface RowNameProps<Row extends Stored> {
  rows: Rows<Row>
  row: RowKey
  nameOf: (saved: Row) => string
}

/** What the fields and buttons of a row are called after; the row shows it in a field. */
export const RowName = <Row extends Stored>({ rows, row, nameOf }: RowNameProps<Row>) => (
  <span id={nameId(row)} hidden>
    {useRowState(rows, row, ({ saved }) => nameOf(saved)) || 'new row'}
  </span>
)
