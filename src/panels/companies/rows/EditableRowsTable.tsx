import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import {
  ActionError,
  Table,
  type Column,
  type SelectOption,
  type TableSort,
} from '../../../kit/ui/index.ts'
import type { RowKey, RowRecord } from './rowState.ts'
import type { EditableRows } from './createEditableRows.ts'
import { RowActions } from './RowActions.tsx'
import { EditableRowCell, type CellKind } from './EditableRowCell.tsx'
import { RowName } from './RowName.tsx'
import { useRowState, useRowListState } from './useEditableRows.ts'
import './rows.css'

export interface RowColumn<Row> {
  name: string
  field: keyof Row & string
  /** Minimum width of the column, in characters. */
  size: number
  /**
   * How the cells of the column are edited. Without it, they are read-only and display the result
   * of `show`.
   */
  kind?: CellKind
  /** Options of the menu, for the kind `menu`. */
  options?: readonly SelectOption[]
  show?: (value: unknown) => ReactNode
  isSortable?: boolean
}

interface RowsTableProps<Row extends RowRecord> {
  label: string
  rows: EditableRows<Row>
  /** Keys of the rows that the table displays. */
  keys: readonly RowKey[]
  /** The first column contains the name of the row. */
  columns: readonly RowColumn<Row>[]
  onSort: (sort: TableSort) => void
}

/**
 * An editable table, for example of products. Every cell is a field, and each row has its own save
 * button and error message.
 */
export function EditableRowsTable<Row extends RowRecord>(props: RowsTableProps<Row>) {
  const { label, rows, keys, columns, onSort } = props
  const sort = useRowListState(rows, (state) => state.sort)
  const failedKeys = useRowListState(rows, (state) =>
    keys.filter((key) => state.rows.get(key)?.error),
  )
  const nameField = columns[0]?.field
  const getRowName = (row: Row) => (nameField ? String(row[nameField]) : '')

  return (
    <Table
      wide
      isVirtualized
      className="qv-rows"
      label={label}
      // The table only needs the keys, because each cell reads its own value from `rows`.
      entries={keys.map((key) => ({ id: key }))}
      // Only needed to label checkboxes for selecting rows, which this table doesn't have.
      getName={({ id }) => String(id)}
      sort={sort}
      onSort={onSort}
      columns={columns.map((column, index): Column<{ id: RowKey }> => {
        const { name, field, size, kind, options, show, isSortable = true } = column
        const headingId = `qv-column-${field}`
        return {
          name,
          id: headingId,
          ...(isSortable && { sortBy: field }),
          cell: ({ id }) => (
            <span className="qv-row-value" style={{ minWidth: `${size}ch` }}>
              {index === 0 && <RowName rows={rows} rowKey={id} getName={getRowName} />}
              {kind ? (
                <EditableRowCell
                  rows={rows}
                  rowKey={id}
                  field={field}
                  kind={kind}
                  options={options}
                  headingId={headingId}
                  columnName={name}
                />
              ) : (
                <SavedFieldValue rows={rows} rowKey={id} field={field} show={show} />
              )}
            </span>
          ),
        }
      })}
      actions={({ id }) => <RowActions rows={rows} rowKey={id} />}
      contentBelowRow={({ id }) => failedKeys.includes(id) && <RowError rows={rows} rowKey={id} />}
    />
  )
}

interface RowProps<Row extends RowRecord> {
  rows: EditableRows<Row>
  rowKey: RowKey
}

interface RowValueProps<Row extends RowRecord> extends RowProps<Row> {
  field: keyof Row & string
  show: RowColumn<Row>['show']
}

function SavedFieldValue<Row extends RowRecord>({
  rows,
  rowKey,
  field,
  show = String,
}: RowValueProps<Row>) {
  const value = useRowState(rows, rowKey, ({ saved }) => saved[field])
  return show(value)
}

/** Shows why a row of an editable list couldn't be saved or deleted. */
export function RowError<Row extends RowRecord>({ rows, rowKey }: RowProps<Row>) {
  const error = useRowState(rows, rowKey, (row) => row.error)
  return (
    error && (
      <ActionError className="qv-row-error" onDismiss={() => rows.clearError(rowKey)}>
        {error}
      </ActionError>
    )
  )
}

/**
 * Focuses a field of a row that was just added. Renders the row synchronously, so that the next
 * keystroke already goes there.
 */
export function focusRowField(rowKey: RowKey, field: string): void {
  flushSync(() => {})
  document.querySelector<HTMLElement>(`[data-row-field="${rowKey}.${field}"]`)?.focus()
}
