import type { ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { ActionError, Table, type Column, type TableSort } from '../../../kit/ui/index.ts'
import type { RowKey, Stored } from './rowState.ts'
import type { Rows } from './createRowsStore.ts'
import { RowActions } from './RowActions.tsx'
import { EditableRowCell, type CellKind } from './EditableRowCell.tsx'
import { RowName } from './RowName.tsx'
import { useRowState, useRowsState } from './useEditableRows.ts'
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
  show?: (value: unknown) => ReactNode
  isSortable?: boolean
}

interface RowsTableProps<Row extends Stored> {
  label: string
  rows: Rows<Row>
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
export function EditableRowsTable<Row extends Stored>(props: RowsTableProps<Row>) {
  const { label, rows, keys, columns, onSort } = props
  const sort = useRowsState(rows, (state) => state.sort)
  const failedKeys = useRowsState(rows, (state) => keys.filter((key) => state.rows.get(key)?.error))
  const nameField = columns[0]?.field
  const getRowName = (row: Row) => (nameField ? String(row[nameField]) : '')

  return (
    <Table
      wide
      isVirtualized
      className="qv-rows"
      label={label}
      entries={keys.map((key) => ({ id: key }))}
      getName={({ id }) => String(id)}
      sort={sort}
      onSort={onSort}
      columns={columns.map((column, index): Column<{ id: RowKey }> => {
        const { name, field, size, kind, show, isSortable = true } = column
        const heading = `qv-column-${field}`
        return {
          name,
          id: heading,
          ...(isSortable && { sortBy: field }),
          cell: ({ id }) => (
            <span className="qv-row-value" style={{ minWidth: `${size}ch` }}>
              {index === 0 && <RowName rows={rows} row={id} getName={getRowName} />}
              {kind ? (
                <EditableRowCell
                  rows={rows}
                  row={id}
                  field={field}
                  kind={kind}
                  heading={heading}
                  name={name}
                />
              ) : (
                <SavedFieldValue rows={rows} row={id} field={field} show={show} />
              )}
            </span>
          ),
        }
      })}
      actions={({ id }) => <RowActions rows={rows} row={id} />}
      contentBelowRow={({ id }) => failedKeys.includes(id) && <RowError rows={rows} row={id} />}
    />
  )
}

interface RowProps<Row extends Stored> {
  rows: Rows<Row>
  row: RowKey
}

interface RowValueProps<Row extends Stored> extends RowProps<Row> {
  field: keyof Row & string
  show: RowColumn<Row>['show']
}

function SavedFieldValue<Row extends Stored>({
  rows,
  row,
  field,
  show = String,
}: RowValueProps<Row>) {
  const value = useRowState(rows, row, ({ saved }) => saved[field])
  return show(value)
}

/** Shows why a row of an editable list couldn't be saved or deleted. */
export function RowError<Row extends Stored>({ rows, row }: RowProps<Row>) {
  const error = useRowState(rows, row, (state) => state.error)
  return (
    error && (
      <ActionError className="qv-row-error" onDismiss={() => rows.clearError(row)}>
        {error}
      </ActionError>
    )
  )
}

/**
 * Focuses a field of a row that was just added. Renders the row synchronously, so that the next
 * keystroke already goes there.
 */
export function focusRowField(row: RowKey, field: string): void {
  flushSync(() => {})
  document.querySelector<HTMLElement>(`[data-row-field="${row}.${field}"]`)?.focus()
}
