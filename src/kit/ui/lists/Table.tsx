import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react'
import { memo, useEffect, useRef, type ReactNode, type RefObject, type KeyboardEvent } from 'react'
import type { Selection } from '../../data/useSelection.ts'
import { scrollRecordDetailsIntoView } from '../../motion/index.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { rowFocusProps } from './rowFocusProps.ts'
import { ExpandIcon, RowOpenButton } from './RowOpenButton.tsx'
import { useVirtualRows } from './useVirtualRows.ts'
import '../appear.css'
import '../text.css'
import './table.css'

export interface Column<Entry> {
  name: string
  cell: (entry: Entry) => ReactNode
  /**
   * More text below the value of a cell. In the first column, a click on the value can open the
   * entry, but this text isn't part of that button.
   */
  note?: (entry: Entry) => ReactNode
  align?: 'start' | 'center' | 'end'
  /** Makes the column's heading a button that calls `onSort` with this key. */
  sortBy?: string
  /** The id of the column's heading, for fields in the cells that use it as their label. */
  id?: string
}

export interface TableSort {
  by: string
  dir: 'asc' | 'desc'
}

interface SortProps {
  /**
   * The order that the column headings indicate. The table doesn't sort its entries: pass them in
   * this order.
   */
  sort?: TableSort | null | undefined
  /** The first click on a heading requests `asc`, and the next one `desc`. */
  onSort?: ((sort: TableSort) => void) | undefined
}

interface TableProps<Entry extends { id: string | number }> extends SortProps {
  /** Accessible name of the table, such as "People". */
  label: string
  entries: readonly Entry[]
  /** The first column contains the name of the entry. */
  columns: readonly Column<Entry>[]
  /**
   * Returns the name of an entry as text, for its checkbox and its link: `(person) => person.name`.
   */
  getName: (entry: Entry) => string
  onOpen?: ((entry: Entry) => void) | undefined
  /** The id of the entry whose details are currently displayed, for example next to the table. */
  openId?: Entry['id'] | null
  /**
   * Buttons of a row, which appear on hover or focus. They are always visible on touch screens or
   * with `data-qv-stays`.
   */
  actions?: ((entry: Entry) => ReactNode) | undefined
  /** Adds a checkbox to each row. Put a `SelectionBar` above the table. */
  selection?: Selection<Entry['id']> | undefined
  /**
   * Displayed below a row in its full width: `({ id }) => id === shownId && <Details />`. Use it
   * for errors of the row's actions, too, because next to the buttons they would widen the table.
   */
  contentBelowRow?: ((entry: Entry) => ReactNode) | undefined
  /**
   * Whether `onOpen` expands and collapses the content below the row. The entry's name then has the
   * attribute `aria-expanded`.
   */
  isExpandable?: boolean
  /**
   * Whether the table can be wider than its container. Names and actions then stay in view while
   * the rest scrolls sideways.
   */
  wide?: boolean
  /**
   * Only renders the entries near the window, as in a `VirtualList`. Use it for thousands of
   * entries.
   */
  isVirtualized?: boolean
  className?: string
}

/**
 * Displays entries as a table if there is enough room, and otherwise as cards. A `wide` table
 * always stays a table.
 */
export function Table<Entry extends { id: string | number }>(props: TableProps<Entry>) {
  const {
    label,
    entries,
    columns,
    actions,
    selection,
    sort,
    onSort,
    wide,
    isVirtualized,
    className,
  } = props
  const box = useRef<HTMLDivElement>(null)
  useTableOverflowAttribute(box)
  const renderTableEntry = (entry: Entry) => (
    <MemoizedTableEntry
      key={entry.id}
      entry={entry}
      columns={columns}
      getName={props.getName}
      onOpen={props.onOpen}
      actions={actions}
      isExpandable={props.isExpandable ?? false}
      contentBelowRow={props.contentBelowRow?.(entry)}
      isOpen={entry.id === props.openId}
      isSelected={selection?.has(entry.id)}
      canSelect={!selection?.isFull || selection.has(entry.id)}
      onSelect={selection?.toggle}
    />
  )
  return (
    <div ref={box} className={joinClassNames('qv-table', className)} data-wide={wide || undefined}>
      <table aria-label={label} {...focusScrollProps} {...rowFocusProps}>
        <thead>
          <tr>
            {selection && <HiddenHeading>Selected</HiddenHeading>}
            {columns.map((column) => (
              <SortableColumnHeading key={column.name} {...column} sort={sort} onSort={onSort} />
            ))}
            {actions && <HiddenHeading>Actions</HiddenHeading>}
          </tr>
        </thead>
        {isVirtualized ? (
          <VirtualTableRows box={box} entries={entries} renderEntry={renderTableEntry} />
        ) : (
          entries.map(renderTableEntry)
        )}
      </table>
    </div>
  )
}

/**
 * Scrolls to a table's field when it is reached with Tab. Browsers don't do this if a part of the
 * field is visible, even if sticky buttons cover the rest.
 */
const focusScrollProps = {
  onKeyUp({ key, target }: KeyboardEvent) {
    if (key === 'Tab') (target as Element).scrollIntoView({ block: 'nearest', inline: 'nearest' })
  },
}

/**
 * Makes a table scroll sideways, like a `wide` one, if its text needs more room than there is, for
 * example in another language.
 */
function useTableOverflowAttribute(tableContainer: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const { current: frame } = tableContainer
    const table = frame?.querySelector('table')
    if (!frame || !table) return undefined
    const watcher = new ResizeObserver(() =>
      frame.toggleAttribute('data-overflows', table.offsetWidth > frame.offsetWidth),
    )
    watcher.observe(frame)
    watcher.observe(table)
    return () => watcher.disconnect()
  }, [tableContainer])
}

interface VirtualTableRowsProps<Entry> {
  box: RefObject<HTMLElement | null>
  entries: readonly Entry[]
  renderEntry: (entry: Entry) => ReactNode
}

/** Renders the entries near the viewport, and empty rows that are as high as the others. */
function VirtualTableRows<Entry extends { id: string | number }>(
  props: VirtualTableRowsProps<Entry>,
) {
  const { box, entries, renderEntry } = props
  const byId = new Map(entries.map((entry) => [entry.id, entry]))
  const parts = useVirtualRows([...byId.keys()], box)
  return parts.map((part, index) => {
    const entry = 'key' in part && byId.get(part.key)
    if (entry) return renderEntry(entry)
    return (
      <tbody key={`empty ${index}`} aria-hidden="true">
        <tr style={{ height: 'emptyHeight' in part ? part.emptyHeight : 0 }} />
      </tbody>
    )
  })
}

function SortableColumnHeading(props: Omit<Column<never>, 'cell'> & SortProps) {
  const { name, align, sortBy, id, sort, onSort } = props
  if (!sortBy || !onSort)
    return (
      <th scope="col" id={id} data-align={align}>
        {name}
      </th>
    )
  const dir = sort?.by === sortBy ? sort.dir : null
  const Arrow = dir === null ? ChevronsUpDown : dir === 'asc' ? ArrowUp : ArrowDown
  return (
    <th
      scope="col"
      id={id}
      data-align={align}
      aria-sort={dir === null ? 'none' : dir === 'asc' ? 'ascending' : 'descending'}
    >
      <button
        type="button"
        className="qv-table-sort"
        title={`Sort by ${name.toLowerCase()}`}
        onClick={() => onSort({ by: sortBy, dir: dir === 'asc' ? 'desc' : 'asc' })}
      >
        {name}
        <Arrow size={14} aria-hidden="true" />
      </button>
    </th>
  )
}

interface TableEntryProps<Entry extends { id: string | number }> extends Pick<
  TableProps<Entry>,
  'columns' | 'getName' | 'onOpen' | 'actions' | 'isExpandable'
> {
  entry: Entry
  contentBelowRow: ReactNode
  /** Whether the entry's details are displayed. Its row is then highlighted (`data-selected`). */
  isOpen: boolean
  /** Whether the entry is selected. Undefined if entries can't be selected. */
  isSelected: boolean | undefined
  canSelect: boolean
  onSelect: ((id: Entry['id']) => void) | undefined
}

/**
 * The table rows of one entry. They have their own `<tbody>`, so that the content below the first
 * row belongs to the entry.
 */
function TableEntry<Entry extends { id: string | number }>(props: TableEntryProps<Entry>) {
  const { entry, columns, getName, onOpen, actions, isExpandable = false } = props
  const { contentBelowRow, isOpen, isSelected, canSelect, onSelect } = props
  return (
    <tbody>
      <tr data-selected={isOpen || undefined}>
        {isSelected !== undefined && (
          <td className="qv-table-select">
            <input
              type="checkbox"
              aria-label={`Select ${getName(entry)}`}
              checked={isSelected}
              disabled={!canSelect}
              onChange={() => onSelect?.(entry.id)}
            />
          </td>
        )}
        {columns.map(({ name, cell, note, align }, position) => {
          const value = cell(entry)
          const noteContent = note?.(entry)
          return position === 0 ? (
            <th key={name} scope="row" data-align={align}>
              <RowOpenButton
                onOpen={onOpen && (() => onOpen(entry))}
                selected={isOpen}
                expanded={isExpandable ? Boolean(contentBelowRow) : undefined}
              >
                {value}
                {isExpandable && <ExpandIcon />}
              </RowOpenButton>
              {noteContent}
            </th>
          ) : (
            <td key={name} data-align={align}>
              {(value || value === 0 || noteContent) && (
                <span className="qv-table-name">{name}</span>
              )}
              {value}
              {noteContent}
            </td>
          )
        })}
        {actions && <td className="qv-table-actions">{actions(entry)}</td>}
      </tr>
      {contentBelowRow && (
        <tr ref={scrollRecordDetailsIntoView} className="qv-table-below">
          <td colSpan={columns.length + (isSelected === undefined ? 0 : 1) + (actions ? 1 : 0)}>
            {contentBelowRow}
          </td>
        </tr>
      )}
    </tbody>
  )
}

/**
 * Memoized, so that selecting an entry only re-renders its own row, as long as the columns and
 * functions are the same.
 */
const MemoizedTableEntry = memo(TableEntry) as typeof TableEntry

const HiddenHeading = ({ children }: { children: string }) => (
  <th scope="col">
    <span className="qv-hidden-text">{children}</span>
  </th>
)
