import type { Selection } from '../../data/useSelection.ts'

interface SelectBoxProps<Id> {
  selection: Selection<Id>
  id: Id
  /** "Select Harbor Street quote" */
  label: string
}

/** Ticks one entry of a list. */
export const SelectBox = <Id,>({ selection, id, label }: SelectBoxProps<Id>) => (
  <input
    type="checkbox"
    aria-label={label}
    checked={selection.has(id)}
    disabled={selection.disabled || (selection.isFull && !selection.has(id))}
    onChange={() => selection.toggle(id)}
  />
)

interface SelectAllBoxProps<Id> {
  selection: Selection<Id>
  ids: readonly Id[]
  label?: string
}

/** Ticks all that are in view; a line in place of the tick says that only some are. */
export function SelectAllBox<Id>({ selection, ids, label = 'Select all' }: SelectAllBoxProps<Id>) {
  const count = ids.filter(selection.has).length
  return (
    <input
      type="checkbox"
      ref={(box) => {
        if (box) box.indeterminate = count > 0 && count < ids.length
      }}
      aria-label={label}
      title={label}
      checked={ids.length > 0 && count === ids.length}
      disabled={selection.disabled || ids.length === 0 || (selection.isFull && count === 0)}
      onChange={() => selection.toggleAll(ids)}
    />
  )
}
