import type { RowKey, Stored } from './rowState.ts'
import type { Rows } from './createRowsStore.ts'
import { useRowState } from './useEditableRows.ts'

export const getRowNameElementId = (row: RowKey) => `qv-row-${row}`

interface RowNameProps<Row extends Stored> {
  rows: Rows<Row>
  row: RowKey
  getName: (saved: Row) => string
}

/**
 * Hidden text with the name of a row. The labels of the row's fields and buttons refer to it,
 * because the visible name is in an input.
 */
export const RowName = <Row extends Stored>({ rows, row, getName }: RowNameProps<Row>) => (
  <span id={getRowNameElementId(row)} hidden>
    {useRowState(rows, row, ({ saved }) => getName(saved)) || 'new row'}
  </span>
)
