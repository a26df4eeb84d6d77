import { useVoice } from '../../voice/useVoice.ts'
import { isBuilderVisible } from '../state/promptBuilder.ts'
import { useComposer } from '../useComposer.ts'

export function useBuilderVisible(): boolean {
  const isVoiceBusy = useVoice(({ input }) => input !== 'idle')
  return useComposer((state) => isBuilderVisible(state, isVoiceBusy))
}
