import { NumberInput, Select, type SelectOption } from '../../../kit/ui/index.ts'
import { parseNumber } from '../../../lib/numbers.ts'
import { joinLinesWithSpaces } from '../../../lib/text.ts'
import { getCurrentValue, hasNoId, type RowKey, type RowRecord } from './rowState.ts'
import type { EditableRows } from './createEditableRows.ts'
import { getRowNameElementId } from './RowName.tsx'
import { saveRowIfValid } from './saveRowIfValid.ts'
import { useRowState } from './useEditableRows.ts'

/** How the cells of a column are edited. */
export type CellKind = 'text' | 'price' | 'checkbox' | 'menu'

interface RowCellProps<Row extends RowRecord> {
  rows: EditableRows<Row>
  rowKey: RowKey
  field: keyof Row & string
  kind: CellKind
  /** Options of the menu, if the cell has one. */
  options?: readonly SelectOption[] | undefined
  /** Id of the column header, which labels the cell together with the row's name. */
  headingId: string
  /** Name of the column, shown as a placeholder in the fields of a new row. */
  columnName: string
}

/** An editable table cell. Typing in it doesn't re-render other cells. */
export function EditableRowCell<Row extends RowRecord>(props: RowCellProps<Row>) {
  const { rows, rowKey, field, kind, options = [], headingId, columnName } = props
  const isAdded = useRowState(rows, rowKey, hasNoId)
  const value = useRowState(rows, rowKey, (row) => getCurrentValue(row, field))
  const changeCellValue = (newValue: string | number | null) =>
    rows.changeField(rowKey, field, newValue as Row[typeof field])
  const commonProps = {
    'aria-labelledby': `${headingId} ${getRowNameElementId(rowKey)}`,
    className: 'qv-row-cell',
  }

  if (kind === 'menu')
    return (
      <Select
        {...commonProps}
        assistantFieldName="value"
        options={options}
        value={String(value ?? '')}
        onChange={changeCellValue}
      />
    )
  if (kind === 'checkbox')
    return (
      <input
        {...commonProps}
        type="checkbox"
        data-panel-field={field}
        checked={Boolean(value)}
        onChange={({ target }) => changeCellValue(target.checked ? 1 : 0)}
      />
    )
  const displayedText = joinLinesWithSpaces(String(value ?? ''))
  const inputProps = {
    ...commonProps,
    placeholder: isAdded ? columnName : undefined,
    'data-row-field': `${rowKey}.${field}`,
    value: displayedText,
    onKeyDown: ({ key }: { key: string }) => {
      if (key === 'Enter') saveRowIfValid(rows, rowKey)
    },
  }
  if (kind === 'price')
    return (
      <NumberInput
        {...inputProps}
        assistantFieldName="value"
        isMoney
        step="any"
        value={parseNumber(displayedText)}
        onChange={changeCellValue}
      />
    )
  return (
    <input
      {...inputProps}
      type="text"
      data-panel-field="value"
      onChange={({ target }) => changeCellValue(target.value)}
    />
  )
}
