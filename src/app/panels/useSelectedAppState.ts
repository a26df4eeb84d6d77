/*
 * Gives components a selected part of the app's state, merged on demand from three stores and the
 * session.
 */
import { useMemo } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { AppFacts } from '../../kit/panels/index.ts'
import { onSessionChange, personaName } from '../../lib/session.ts'
import type { App } from '../state/app.ts'
import { useApp } from '../state/useApp.ts'

/**
 * Returns the values that `select` picks from the app's state, and re-renders only when one of them
 * changes.
 */
export function useSelectedAppState<Selected extends object>(
  select: (facts: AppFacts) => Selected,
): Selected {
  const app = useApp()
  // Depends on `app` alone, so a new `select` function doesn't create another store.
  const factsStore = useMemo(() => createAppStateStore(app), [app])
  return useStore(factsStore, select)
}

const createAppStateStore = ({ chat, account, layout }: App) => ({
  // Nothing is cached: each call reads the current values and returns a new object.
  getState: (): AppFacts => ({
    ...account.getState(),
    threadId: chat.getState().threadId,
    personaName: personaName(),
    expanded: layout.getState().expanded,
  }),
  subscribe(listener: () => void) {
    const unsubscribes = [chat, account, layout].map((store) => store.subscribe(listener))
    // Session changes need their own subscription, because the session isn't among the stores
    // above.
    unsubscribes.push(onSessionChange(listener))
    return () => unsubscribes.forEach((stop) => stop())
  },
})
