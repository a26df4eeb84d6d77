import { useStore } from '../../../kit/data/index.ts'
import type { ResearchState } from '../../engine/contract.ts'
import { useChatStore } from '../../useChatState.tsx'

export const useDeepResearchState = (): ResearchState => useStore(useChatStore().research)
