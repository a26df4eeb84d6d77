import { useStore } from '../../../kit/data/index.ts'
import type { ResearchState } from '../../engine/contract.ts'
import { useChatStore } from '../../useChat.tsx'

export const useDeepResearchState = (): ResearchState => useStore(useChatStore().research)
