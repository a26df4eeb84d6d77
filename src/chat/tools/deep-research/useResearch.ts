import { useSyncExternalStore } from 'react'
import type { ResearchState } from '../../engine/contract.ts'
import { useChatStore } from '../../useChat.tsx'

export function useResearch(): ResearchState {
  const { research } = useChatStore()
  return useSyncExternalStore(research.subscribe, research.getState)
}
