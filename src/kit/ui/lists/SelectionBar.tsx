import type { ReactNode } from 'react'
import type { Selection } from '../../data/useSelection.ts'
import { joinClassNames } from '../joinClassNames.ts'
import { Button } from '../controls/Button.tsx'
import { SelectAllBox } from './SelectBox.tsx'
import { useIsFilledSearchFieldFocused } from './useAnnounceResultCount.ts'
import './selection-bar.css'

interface SelectionBarProps<Id> {
  selection: Selection<Id>
  /** IDs of the displayed entries. Without them, there is no checkbox to select all. */
  visibleIds?: readonly Id[] | undefined
  allLabel?: string
  /** Text to display instead of the number of selected entries ("3 selected") and the limit. */
  summary?: ReactNode
  /** Another way to select entries, which is displayed before the count and never disabled. */
  startContent?: ReactNode
  className?: string
  /** Buttons for the selected entries. They are disabled while nothing is selected. */
  children?: ReactNode
}

/** Toolbar with actions for all selected entries. It stays in view above a long list. */
export function SelectionBar<Id>(props: SelectionBarProps<Id>) {
  const {
    selection,
    visibleIds,
    allLabel = 'Select all',
    startContent,
    className,
    children,
  } = props
  const isSearching = useIsFilledSearchFieldFocused()
  const count = selection.ids.length
  const countText = count === 0 && visibleIds ? allLabel : `${count} selected`
  const limit = selection.isFull ? ` · limit ${selection.limit}` : ''
  return (
    <div
      className={joinClassNames('qv-selection-bar qv-shape-container', className)}
      data-some={count > 0 || undefined}
    >
      {visibleIds && <SelectAllBox selection={selection} ids={visibleIds} label={allLabel} />}
      {startContent}
      <span role="status" aria-live={isSearching ? 'off' : undefined}>
        {props.summary ?? countText + limit}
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
