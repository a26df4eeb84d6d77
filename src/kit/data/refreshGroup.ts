import { useEffect, useEffectEvent } from 'react'

export type RefreshGroup = ReturnType<typeof createRefreshGroup>

/**
 * Collects what a panel's "Refresh" button reloads in addition to its own lists. Components join it
 * with `useReloadWithRefreshGroup` while they are mounted.
 */
export function createRefreshGroup() {
  const reloads = new Set<() => Promise<unknown>>()
  return {
    add(load: () => Promise<unknown>) {
      reloads.add(load)
      return () => void reloads.delete(load)
    },
    run: () => Promise.all([...reloads].map((load) => load())),
  }
}

/** Reloads the data whenever the panel is refreshed. */
export function useReloadWithRefreshGroup(
  group: RefreshGroup,
  load: { reload: () => Promise<unknown> },
): void {
  const reload = useEffectEvent(load.reload)
  useEffect(() => group.add(() => reload()), [group])
}
