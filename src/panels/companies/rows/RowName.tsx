import type { RowKey, RowRecord } from './rowState.ts'
import type { EditableRows } from './createEditableRows.ts'
import { useRowState } from './useEditableRows.ts'

interface RowNameProps<Row extends RowRecord> {
  rows: EditableRows<Row>
  rowKey: RowKey
  getName: (saved: Row) => string
}

/**
 * Hidden text with the name of a row. The labels of the row's fields and buttons refer to it,
 * because the visible name is in an input.
 */
export function RowName<Row extends RowRecord>({ rows, rowKey, getName }: RowNameProps<Row>) {
  const name = useRowState(rows, rowKey, ({ saved }) => getName(saved))
  return (
    <span id={getRowNameElementId(rowKey)} hidden>
      {name || 'new row'}
    </span>
  )
}

export const getRowNameElementId = (rowKey: RowKey) => `qv-row-${rowKey}`
