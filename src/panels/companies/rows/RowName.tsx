import type { RowKey, Rows, Stored } from './createRows.ts'
import { useRowState } from './useRows.ts'

export const nameId = (row: RowKey) => `qv-row-${row}`

interface RowNameProps<Row extends Stored> {
  rows: Rows<Row>
  row: RowKey
  nameOf: (saved: Row) => string
}

/** Hidden name of a row, for the labels of its fields and buttons. The visible name is an input. */
export const RowName = <Row extends Stored>({ rows, row, nameOf }: RowNameProps<Row>) => (
  <span id={nameId(row)} hidden>
    {useRowState(rows, row, ({ saved }) => nameOf(saved)) || 'new row'}
  </span>
)
