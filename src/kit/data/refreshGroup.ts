import { useEffect, useEffectEvent } from 'react'

export type RefreshGroup = ReturnType<typeof createRefreshGroup>

/** What a panel's "Refresh" loads again, beside its own lists: the parts that are shown add themselves. */
export function createRefreshGroup() {
  const loads = new Set<() => Promise<unknown>>()
  return {
    add(load: () => Promise<unknown>) {
      loads.add(load)
      return () => void loads.delete(load)
    },
    run: () => Promise.all([...loads].map((load) => load())),
  }
}

/** Loads again with the panel, for as long as it is shown. */
export function useRefreshGroup(
  refreshes: RefreshGroup,
  load: { reload: () => Promise<unknown> },
): void {
  const reload = useEffectEvent(load.reload)
  useEffect(() => refreshes.add(() => reload()), [refreshes])
}
