import { useEffect, useEffectEvent } from 'react'
import type { SpokenInput } from './engine/contract.ts'
import { useVoiceStore } from './useVoice.ts'

/** Makes a composer the one that sends what the user says, while it is on the screen. */
export function useSpokenInput(composer: SpokenInput): void {
  const voice = useVoiceStore()
  const submit = useEffectEvent(composer.submit)
  const takeBack = useEffectEvent(composer.takeBack)
  useEffect(() => {
    voice.registerVoiceSubmitHandler({
      submit: (text, spoken) => submit(text, spoken),
      takeBack: (text) => takeBack(text),
    })
    return () => voice.registerVoiceSubmitHandler(null)
  }, [voice])
}
