import { useMemo } from 'react'
import type { FrameFacts } from '../../kit/panels/index.ts'
import type { App } from '../state/app.ts'
import { useApp } from '../state/useApp.ts'
import { useStore } from '../state/useStore.ts'

/** Follows only those facts that `reads` picks. */
export function useFrameFacts<Live extends object>(reads: (frame: FrameFacts) => Live): Live {
  const app = useApp()
  const frame = useMemo(() => frameOf(app), [app])
  return useStore(frame, reads)
}

const frameOf = ({ chat, account }: App) => ({
  getState(): FrameFacts {
    const { role, model } = account.getState()
    return { threadId: chat.getState().threadId, role, model }
  },
  subscribe(changed: () => void) {
    const stops = [chat.subscribe(changed), account.subscribe(changed)]
    return () => stops.forEach((stop) => stop())
  },
})
