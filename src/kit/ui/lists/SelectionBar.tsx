import type { ReactNode } from 'react'
import type { Selection } from '../../data/useSelection.ts'
import { classes } from '../classes.ts'
import { Button } from '../controls/Button.tsx'
import { SelectAllBox } from './SelectBox.tsx'
import { useIsSearching } from './useTellFound.ts'
import './selection-bar.css'

interface SelectionBarProps<Id> {
  selection: Selection<Id>
  /** What "all" are: the entries in view. Without them there is no such box. */
  all?: readonly Id[] | undefined
  allLabel?: string
  /** In place of "3 selected" and of the words about the limit. */
  summary?: ReactNode
  /** Before the count, and never at rest: another way to choose than a box. */
  start?: ReactNode
  className?: string
  /** Buttons for what is selected; they rest while nothing is. */
  children?: ReactNode
}

/** What can be done with all selected entries at once. It stays in view above a long list. */
export function SelectionBar<Id>(props: SelectionBarProps<Id>) {
  const { selection, all, allLabel = 'Select all', start, className, children } = props
  const isSearching = useIsSearching()
  const count = selection.ids.length
  const counted = count === 0 && all ? allLabel : `${count} selected`
  const limit = selection.isFull ? ` · limit ${selection.limit}` : ''
  return (
    <div
      className={classes('qv-selection-bar qv-shape-container', className)}
      data-some={count > 0 || undefined}
    >
      {all && <SelectAllBox selection={selection} ids={all} label={allLabel} />}
      {start}
      <span role="status" aria-live={isSearching ? 'off' : undefined}>
        {props.summary ?? counted + limit}
      </span>
      <fieldset
        aria-label="Actions for selected items"
        disabled={count === 0 || selection.disabled}
      >
        {children}
        <Button tone="quiet" size="small" onClick={selection.clear}>
          Clear
        </Button>
      </fieldset>
    </div>
  )
}
