import { useCallback, useState } from 'react'

export interface Selection<Id> {
  /** In the order in which they were chosen. */
  ids: readonly Id[]
  limit: number
  isFull: boolean
  has: (id: Id) => boolean
  toggle: (id: Id) => void
  /** Adds them as far as the limit allows; when all are in, takes them out. */
  toggleAll: (ids: readonly Id[]) => void
  /** Takes them out, for example because they were deleted. */
  remove: (ids: readonly Id[]) => void
  clear: () => void
}

/** What the user has ticked: `const selection = useSelection<number>({ limit: 100 })`. */
export function useSelection<Id>({ limit = Infinity } = {}): Selection<Id> {
  const [ids, setIds] = useState<readonly Id[]>([])
  // The same functions through all drawings: a tick needn't draw the other rows.
  const toggleAll = useCallback(
    (all: readonly Id[]) =>
      setIds((chosen) =>
        all.every((id) => chosen.includes(id))
          ? without(all)(chosen)
          : [...new Set([...chosen, ...all])].slice(0, Math.max(limit, chosen.length)),
      ),
    [limit],
  )
  const toggle = useCallback((id: Id) => toggleAll([id]), [toggleAll])
  return {
    ids,
    limit,
    isFull: ids.length >= limit,
    has: (id) => ids.includes(id),
    toggle,
    toggleAll,
    remove: (gone) => setIds(without(gone)),
    clear: () => setIds([]),
  }
}

const without =
  <Id>(gone: readonly Id[]) =>
  (chosen: readonly Id[]) =>
    chosen.filter((id) => !gone.includes(id))
