import { useVoice } from '../../voice/useVoice.ts'
import { isPromptBuilderVisible } from '../state/promptBuilder.ts'
import { useComposer } from '../useComposer.ts'

export function useIsPromptBuilderVisible(): boolean {
  const isVoiceBusy = useVoice(({ input }) => input !== 'idle')
  return useComposer((state) => isPromptBuilderVisible(state, isVoiceBusy))
}
