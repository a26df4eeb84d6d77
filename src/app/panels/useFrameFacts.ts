/*
 * Lets a component read selected values from the chat, account, layout and session as if they were
 * one store.
 */
import { useMemo } from 'react'
import { useStore } from '../../kit/data/index.ts'
import type { FrameFacts } from '../../kit/panels/index.ts'
import { onSessionChange, personaName } from '../../lib/session.ts'
import type { App } from '../state/app.ts'
import { useApp } from '../state/useApp.ts'

/** Re-renders only when one of the values that `reads` selects has changed. */
export function useFrameFacts<Live extends object>(reads: (frame: FrameFacts) => Live): Live {
  const app = useApp()
  // Building this on each render would give `useStore` a different store every time.
  const frame = useMemo(() => frameOf(app), [app])
  return useStore(frame, reads)
}

const frameOf = ({ chat, account, layout }: App) => ({
  getState: (): FrameFacts => ({
    ...account.getState(),
    threadId: chat.getState().threadId,
    personaName: personaName(),
    expanded: layout.getState().expanded,
  }),
  // One listener is registered with four sources, and the returned function has to remove it from
  // all of them.
  subscribe(changed: () => void) {
    const stops = [chat, account, layout].map((store) => store.subscribe(changed))
    stops.push(onSessionChange(changed))
    return () => stops.forEach((stop) => stop())
  },
})
