import { useCallback, useMemo, useState } from 'react'

export interface Selection<Id> {
  /** IDs of the selected entries, in the order in which they were selected. */
  ids: readonly Id[]
  limit: number
  isFull: boolean
  /** Whether selecting is disabled, because another list is loading or an action is running. */
  disabled: boolean
  has: (id: Id) => boolean
  toggle: (id: Id) => void
  /**
   * Selects these entries, up to the limit. If all of them are selected already, deselects them.
   */
  toggleAll: (ids: readonly Id[]) => void
  /** Deselects these entries, for example because they were deleted. */
  remove: (ids: readonly Id[]) => void
  clear: () => void
}

interface SelectionOptions<Id> {
  limit?: number
  /** IDs of the displayed entries. Entries that a filter has hidden are deselected. */
  shown?: readonly Id[] | undefined
  /**
   * Whether the user can't select anything at the moment. Usually `list.isPreviousData || action.busy`.
   */
  disabled?: boolean | undefined
}

/**
 * The entries that the user has selected: `useSelection({ shown: list.data?.map(({ id }) => id),
 * disabled: list.isPreviousData || action.busy })`.
 */
export function useSelection<Id>(options: SelectionOptions<Id> = {}): Selection<Id> {
  const { limit = Infinity, shown, disabled = false } = options
  const [chosen, setChosen] = useState<readonly Id[]>([])
  const ids = useMemo(() => {
    const shownIds = shown && new Set(shown)
    return shownIds ? chosen.filter((id) => shownIds.has(id)) : chosen
  }, [chosen, shown])
  // Deselect hidden entries permanently, so that they aren't selected when they appear again.
  if (!disabled && ids.length < chosen.length) setChosen(ids)
  // Keep the same functions on every render, so that selecting a row doesn't re-render the others.
  // If more entries are selected than the limit allows, they stay selected.
  const toggleAll = useCallback(
    (all: readonly Id[]) =>
      setChosen((current) =>
        all.every((id) => current.includes(id))
          ? removeIds(current, all)
          : [...new Set([...current, ...all])].slice(0, Math.max(limit, current.length)),
      ),
    [limit],
  )
  const toggle = useCallback((id: Id) => toggleAll([id]), [toggleAll])
  return {
    ids,
    limit,
    isFull: ids.length >= limit,
    disabled,
    has: (id) => ids.includes(id),
    toggle,
    toggleAll,
    remove: (removedIds) => setChosen((current) => removeIds(current, removedIds)),
    clear: () => setChosen([]),
  }
}

const removeIds = <Id>(ids: readonly Id[], removedIds: readonly Id[]): readonly Id[] =>
  ids.filter((id) => !removedIds.includes(id))
