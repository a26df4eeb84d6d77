import { NumberInput, Select, type SelectOption } from '../../../kit/ui/index.ts'
import { parseNumber } from '../../../lib/numbers.ts'
import { joinLinesWithSpaces } from '../../../lib/text.ts'
import { getCurrentValue, hasNoId, type RowKey, type Stored } from './rowState.ts'
import type { Rows } from './createRowsStore.ts'
import { getRowNameElementId } from './RowName.tsx'
import { saveRowIfValid } from './saveRowIfValid.ts'
import { useRowState } from './useEditableRows.ts'

/**
 * How a cell of an editable table is edited: as text, a price, a checkbox or a menu with these
 * options.
 */
export type CellKind = 'text' | 'price' | 'flag' | readonly SelectOption[]

interface RowCellProps<Row extends Stored> {
  rows: Rows<Row>
  row: RowKey
  field: keyof Row & string
  kind: CellKind
  /** Id of the column header, which labels the cell together with the row's name. */
  heading: string
  /** Name of the column, shown as a placeholder in the fields of a new row. */
  name: string
}

/** An editable table cell. Typing in it doesn't re-render other cells. */
export function EditableRowCell<Row extends Stored>(props: RowCellProps<Row>) {
  const { rows, row, field, kind, heading, name } = props
  const isAdded = useRowState(rows, row, hasNoId)
  const value = useRowState(rows, row, (state) => getCurrentValue(state, field))
  const changeCellValue = (newValue: string | number | null) => {
    const values: Partial<Row> = {}
    values[field] = newValue as Row[typeof field]
    rows.change(row, values)
  }
  const common = {
    'aria-labelledby': `${heading} ${getRowNameElementId(row)}`,
    className: 'qv-row-cell',
  }

  if (typeof kind === 'object')
    return (
      <Select
        {...common}
        assistantFieldName="value"
        options={kind}
        value={String(value ?? '')}
        onChange={changeCellValue}
      />
    )
  if (kind === 'flag')
    return (
      <input
        {...common}
        type="checkbox"
        data-panel-field={field}
        checked={Boolean(value)}
        onChange={({ target }) => changeCellValue(target.checked ? 1 : 0)}
      />
    )
  const input = {
    ...common,
    placeholder: isAdded ? name : undefined,
    'data-row-field': `${row}.${field}`,
    value: joinLinesWithSpaces(String(value ?? '')),
    onKeyDown: ({ key }: { key: string }) => {
      if (key === 'Enter') saveRowIfValid(rows, row)
    },
  }
  if (kind === 'price')
    return (
      <NumberInput
        {...input}
        assistantFieldName="value"
        isMoney
        step="any"
        value={parseNumber(input.value)}
        onChange={changeCellValue}
      />
    )
  return (
    <input
      {...input}
      type="text"
      data-panel-field="value"
      onChange={({ target }) => changeCellValue(target.value)}
    />
  )
}
