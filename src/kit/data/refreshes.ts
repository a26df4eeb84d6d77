import { useEffect, useEffectEvent } from 'react'

export type Refreshes = ReturnType<typeof createRefreshes>

/** What a panel's "Refresh" loads again, beside its own lists: the parts that are shown add themselves. */
export function createRefreshes() {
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
export function useRefreshed(refreshes: Refreshes, load: { reload: () => Promise<unknown> }): void {
  const reload = useEffectEvent(load.reload)
  useEffect(() => refreshes.add(() => reload()), [refreshes])
}
