import { useCallback, useMemo, useState } from 'react'

export interface Selection<Id> {
  /** In the order in which they were chosen. */
  ids: readonly Id[]
  limit: number
  isFull: boolean
  /** Another list is on its way, or what was chosen is being worked on: nothing can be ticked. */
  disabled: boolean
  has: (id: Id) => boolean
  toggle: (id: Id) => void
  /** Adds them as far as the limit allows; when all are in, takes them out. */
  toggleAll: (ids: readonly Id[]) => void
  /** Takes them out, for example because they were deleted. */
  remove: (ids: readonly Id[]) => void
  clear: () => void
}

interface SelectionOptions<Id> {
  limit?: number
  /** What is in view: nobody acts on entries that a filter has taken away. */
  shown?: readonly Id[] | undefined
  /** `list.outdated || action.busy` */
  disabled?: boolean | undefined
}

/**
 * What the user has ticked:
 * `useSelection({ shown: list.data?.map(({ id }) => id), disabled: list.outdated || action.busy })`.
 */
export function useSelection<Id>(options: SelectionOptions<Id> = {}): Selection<Id> {
  const { limit = Infinity, shown, disabled = false } = options
  const [chosen, setChosen] = useState<readonly Id[]>([])
  const ids = useMemo(() => {
    const inView = shown && new Set(shown)
    return inView ? chosen.filter((id) => inView.has(id)) : chosen
  }, [chosen, shown])
  // What has left the view isn't chosen when it comes back.
  if (!disabled && ids.length < chosen.length) setChosen(ids)
  // The same functions through all drawings: a tick needn't draw the other rows.
  const toggleAll = useCallback(
    (all: readonly Id[]) =>
      setChosen((known) =>
        all.every((id) => known.includes(id))
          ? without(all)(known)
          : [...new Set([...known, ...all])].slice(0, Math.max(limit, known.length)),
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
    remove: (gone) => setChosen(without(gone)),
    clear: () => setChosen([]),
  }
}

const without =
  <Id>(gone: readonly Id[]) =>
  (chosen: readonly Id[]) =>
    chosen.filter((id) => !gone.includes(id))
