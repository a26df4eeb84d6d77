import type { ReactNode } from 'react'
import type { Selection } from '../../data/useSelection.ts'
import { classes } from '../classes.ts'
import { keepsPlace } from './keepsPlace.ts'
import { Opener } from './Opener.tsx'
import { SelectBox } from './SelectBox.tsx'
import '../text.css'
import './table.css'

export interface Column<Entry> {
  name: string
  cell: (entry: Entry) => ReactNode
  align?: 'start' | 'center' | 'end'
}

interface TableProps<Entry extends { id: string | number }> {
  /** What is listed: "People". */
  label: string
  entries: readonly Entry[]
  /** The first one names the entry. */
  columns: readonly Column<Entry>[]
  /** An entry's name in words, for its box and its link: `(person) => person.name`. */
  nameOf: (entry: Entry) => string
  onOpen?: ((entry: Entry) => void) | undefined
  /** The one that is shown elsewhere. */
  openId?: Entry['id'] | null
  /** Buttons that appear at the pointer or the focus, and stay on touch. */
  actions?: ((entry: Entry) => ReactNode) | undefined
  /** Boxes to tick; put a `SelectionBar` above. */
  selection?: Selection<Entry['id']> | undefined
  className?: string
}

/** Rows and columns where there is room for them, else a card for each row. */
export function Table<Entry extends { id: string | number }>(props: TableProps<Entry>) {
  const { label, entries, columns, nameOf, openId, actions, selection, className } = props
  return (
    <div className={classes('qv-table', className)}>
      <table aria-label={label}>
        <thead>
          <tr>
            {selection && <HiddenHeading>Selected</HiddenHeading>}
            {columns.map(({ name, align }) => (
              <th key={name} scope="col" data-align={align}>
                {name}
              </th>
            ))}
            {actions && <HiddenHeading>Actions</HiddenHeading>}
          </tr>
        </thead>
        <tbody {...keepsPlace}>
          {entries.map((entry) => (
            <tr key={entry.id} data-selected={entry.id === openId || undefined}>
              {selection && (
                <td className="qv-table-select">
                  <SelectBox
                    selection={selection}
                    id={entry.id}
                    label={`Select ${nameOf(entry)}`}
                  />
                </td>
              )}
              <Cells entry={entry} selected={entry.id === openId} {...props} />
              {actions && <td className="qv-table-actions">{actions(entry)}</td>}
            </tr>
          ))}
        </tbody>
      </table>
    </div>
  )
}

interface CellsProps<Entry> {
  entry: Entry
  columns: readonly Column<Entry>[]
  onOpen?: ((entry: Entry) => void) | undefined
  selected: boolean
}

const Cells = <Entry,>({ entry, columns, onOpen, selected }: CellsProps<Entry>) =>
  columns.map(({ name, cell, align }, position) =>
    position === 0 ? (
      <th key={name} scope="row" data-align={align}>
        <Opener onOpen={onOpen && (() => onOpen(entry))} selected={selected}>
          {cell(entry)}
        </Opener>
      </th>
    ) : (
      <td key={name} data-align={align} data-name={name}>
        {cell(entry)}
      </td>
    ),
  )

const HiddenHeading = ({ children }: { children: string }) => (
  <th scope="col">
    <span className="qv-hidden-text">{children}</span>
  </th>
)
