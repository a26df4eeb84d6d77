/*
 * Combines the chat, account and layout stores and the session into one store, from which a
 * component selects values.
 */
import { useMemo } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { AppFacts } from '../../kit/panels/index.ts'
import { onSessionChange, personaName } from '../../lib/session.ts'
import type { App } from '../state/app.ts'
import { useApp } from '../state/useApp.ts'

/** Re-renders only when one of the values that `select` selects has changed. */
export function useAppFacts<Live extends object>(select: (frame: AppFacts) => Live): Live {
  const app = useApp()
  // Keeps the same store across renders until the app changes.
  const factsStore = useMemo(() => createFactsStore(app), [app])
  return useStore(factsStore, select)
}

const createFactsStore = ({ chat, account, layout }: App) => ({
  // Later properties replace account fields of the same name.
  getState: (): AppFacts => ({
    ...account.getState(),
    threadId: chat.getState().threadId,
    personaName: personaName(),
    expanded: layout.getState().expanded,
  }),
  subscribe(listener: () => void) {
    const unsubscribes = [chat, account, layout].map((store) => store.subscribe(listener))
    // `personaName` comes from the session, so the three stores alone wouldn't report its changes.
    unsubscribes.push(onSessionChange(listener))
    return () => unsubscribes.forEach((stop) => stop())
  },
})
