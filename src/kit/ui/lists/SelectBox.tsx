import type { Selection } from '../../data/useSelection.ts'

interface SelectBoxProps<Id> {
  selection: Selection<Id>
  id: Id
  /** The accessible name of the checkbox, such as "Select Harbor Street quote". */
  label: string
}

/** A checkbox that selects an entry of a list. */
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

/** A checkbox that selects all displayed entries. It shows a line if only some are selected. */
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
