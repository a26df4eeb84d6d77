import { useEffect, useEffectEvent } from 'react'
import type { VoiceComposer } from './engine/contract.ts'
import { useVoiceStore } from './useVoice.ts'

/** Lets a composer send spoken messages while it's mounted. */
export function useVoiceInputInComposer(composer: VoiceComposer): void {
  const voice = useVoiceStore()
  const submit = useEffectEvent(composer.submit)
  const restoreUnsentText = useEffectEvent(composer.restoreUnsentText)
  useEffect(() => {
    voice.registerVoiceSubmitHandler({
      submit: (text, spoken) => submit(text, spoken),
      restoreUnsentText: (text) => restoreUnsentText(text),
    })
    return () => voice.registerVoiceSubmitHandler(null)
  }, [voice])
}
