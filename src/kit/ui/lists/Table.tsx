import { ArrowDown, ArrowUp, ChevronsUpDown } from 'lucide-react'
import { memo, useEffect, useRef, type ReactNode, type RefObject, type KeyboardEvent } from 'react'
import type { Selection } from '../../data/useSelection.ts'
import { showBelow } from '../../motion/index.ts'
import { classes } from '../classes.ts'
import { keepsRowFocus } from './keepsRowFocus.ts'
import { FoldMark, Opener } from './Opener.tsx'
import { useNearRows } from './useNearRows.ts'
import '../appear.css'
import '../text.css'
import './table.css'

export interface Column<Entry> {
  name: string
  cell: (entry: Entry) => ReactNode
  /**
   * More lines below the value. In the column with the entry's name, they aren't part of the link.
   */
  note?: (entry: Entry) => ReactNode
  align?: 'start' | 'center' | 'end'
  /** The heading sorts the table by this. */
  sortBy?: string
  /** The id of the heading, for fields in the cells that use it as their label. */
  id?: string
}

export interface TableSort {
  by: string
  dir: 'asc' | 'desc'
}

interface SortProps {
  /** How the entries are sorted. The caller has to sort them. */
  sort?: TableSort | null | undefined
  /** The first click on a heading requests `asc`, and the next one `desc`. */
  onSort?: ((sort: TableSort) => void) | undefined
}

interface TableProps<Entry extends { id: string | number }> extends SortProps {
  /** What is listed: "People". */
  label: string
  entries: readonly Entry[]
  /** The first column contains the name of the entry. */
  columns: readonly Column<Entry>[]
  /**
   * Returns the name of an entry as text, for its checkbox and its link: `(person) => person.name`.
   */
  nameOf: (entry: Entry) => string
  onOpen?: ((entry: Entry) => void) | undefined
  /** The entry that is displayed elsewhere. */
  openId?: Entry['id'] | null
  /**
   * Buttons that appear on hover or focus. They are always visible on touch screens or with
   * `data-qv-stays`.
   */
  actions?: ((entry: Entry) => ReactNode) | undefined
  /** Adds checkboxes. Put a `SelectionBar` above the table. */
  selection?: Selection<Entry['id']> | undefined
  /**
   * Displayed below a row in its full width: `({ id }) => id === shownId && <Details />`. Use it
   * for errors of the row's actions, too, because next to the buttons they would widen the table.
   */
  below?: ((entry: Entry) => ReactNode) | undefined
  /** `onOpen` expands and collapses the content below. The name has its `aria-expanded`. */
  unfolds?: boolean
  /**
   * The table can be wider than its container. Names and actions stay in view while the rest
   * scrolls sideways.
   */
  wide?: boolean
  /** For thousands of entries: only those near the window are rendered, as in a `LongList`. */
  long?: boolean
  className?: string
}

/** A table if there is enough room, and otherwise a card for each row, unless it is `wide`. */
export function Table<Entry extends { id: string | number }>(props: TableProps<Entry>) {
  const { label, entries, columns, actions, selection, sort, onSort, wide, long, className } = props
  const box = useRef<HTMLDivElement>(null)
  useOverflow(box)
  const rowsOf = (entry: Entry) => (
    <Rows
      key={entry.id}
      entry={entry}
      columns={columns}
      nameOf={props.nameOf}
      onOpen={props.onOpen}
      actions={actions}
      unfolds={props.unfolds ?? false}
      below={props.below?.(entry)}
      isOpen={entry.id === props.openId}
      isTicked={selection?.has(entry.id)}
      canTick={!selection?.isFull || selection.has(entry.id)}
      onTick={selection?.toggle}
    />
  )
  return (
    <div ref={box} className={classes('qv-table', className)} data-wide={wide || undefined}>
      <table aria-label={label} {...showsReached} {...keepsRowFocus}>
        <thead>
          <tr>
            {selection && <HiddenHeading>Selected</HiddenHeading>}
            {columns.map((column) => (
              <Heading key={column.name} {...column} sort={sort} onSort={onSort} />
            ))}
            {actions && <HiddenHeading>Actions</HiddenHeading>}
          </tr>
        </thead>
        {long ? <NearRows box={box} entries={entries} rowsOf={rowsOf} /> : entries.map(rowsOf)}
      </table>
    </div>
  )
}

/** Browsers don't scroll to a partly visible field, even if sticky buttons cover its other part. */
const showsReached = {
  onKeyUp({ key, target }: KeyboardEvent) {
    if (key === 'Tab') (target as Element).scrollIntoView({ block: 'nearest', inline: 'nearest' })
  },
}

/**
 * If the text needs more room than there is, for example in another language, the table scrolls
 * like a `wide` one.
 */
function useOverflow(box: RefObject<HTMLElement | null>) {
  useEffect(() => {
    const { current: frame } = box
    const table = frame?.querySelector('table')
    if (!frame || !table) return undefined
    const watcher = new ResizeObserver(() =>
      frame.toggleAttribute('data-overflows', table.offsetWidth > frame.offsetWidth),
    )
    watcher.observe(frame)
    watcher.observe(table)
    return () => watcher.disconnect()
  }, [box])
}

interface NearRowsProps<Entry> {
  box: RefObject<HTMLElement | null>
  entries: readonly Entry[]
  rowsOf: (entry: Entry) => ReactNode
}

function NearRows<Entry extends { id: string | number }>(props: NearRowsProps<Entry>) {
  const { box, entries, rowsOf } = props
  const byId = new Map(entries.map((entry) => [entry.id, entry]))
  return useNearRows([...byId.keys()], box).map((part, index) => {
    const entry = 'key' in part && byId.get(part.key)
    if (entry) return rowsOf(entry)
    return (
      <tbody key={`room ${index}`} aria-hidden="true">
        <tr style={{ height: 'room' in part ? part.room : 0 }} />
      </tbody>
    )
  })
}

function Heading(props: Omit<Column<never>, 'cell'> & SortProps) {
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

interface EntryRowsProps<Entry extends { id: string | number }> extends Pick<
  TableProps<Entry>,
  'columns' | 'nameOf' | 'onOpen' | 'actions' | 'unfolds'
> {
  entry: Entry
  below: ReactNode
  isOpen: boolean
  /** Undefined if entries can't be selected. */
  isTicked: boolean | undefined
  canTick: boolean
  onTick: ((id: Entry['id']) => void) | undefined
}

/** Each entry has its own `<tbody>`, so that the content below a row belongs to it. */
function EntryRows<Entry extends { id: string | number }>(props: EntryRowsProps<Entry>) {
  const { entry, columns, nameOf, onOpen, actions, unfolds = false, below, isOpen } = props
  const { isTicked, canTick, onTick } = props
  return (
    <tbody>
      <tr data-selected={isOpen || undefined}>
        {isTicked !== undefined && (
          <td className="qv-table-select">
            <input
              type="checkbox"
              aria-label={`Select ${nameOf(entry)}`}
              checked={isTicked}
              disabled={!canTick}
              onChange={() => onTick?.(entry.id)}
            />
          </td>
        )}
        {columns.map(({ name, cell, note, align }, position) => {
          const value = cell(entry)
          const more = note?.(entry)
          return position === 0 ? (
            <th key={name} scope="row" data-align={align}>
              <Opener
                onOpen={onOpen && (() => onOpen(entry))}
                selected={isOpen}
                expanded={unfolds ? Boolean(below) : undefined}
              >
                {value}
                {unfolds && <FoldMark />}
              </Opener>
              {more}
            </th>
          ) : (
            <td key={name} data-align={align}>
              {(value || value === 0 || more) && <span className="qv-table-name">{name}</span>}
              {value}
              {more}
            </td>
          )
        })}
        {actions && <td className="qv-table-actions">{actions(entry)}</td>}
      </tr>
      {below && (
        <tr ref={showBelow} className="qv-table-below">
          <td colSpan={columns.length + (isTicked === undefined ? 0 : 1) + (actions ? 1 : 0)}>
            {below}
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
const Rows = memo(EntryRows) as typeof EntryRows

const HiddenHeading = ({ children }: { children: string }) => (
  <th scope="col">
    <span className="qv-hidden-text">{children}</span>
  </th>
)
