import { useState } from 'react'
import { useVoiceSamplePlayer } from '../../kit/ui/index.ts'

/** Plays the personas' voices. An error is hidden when the user plays or stops a voice. */
export function useVoicePreview() {
  const [voiceError, setVoiceError] = useState<string | null>(null)
  const player = useVoiceSamplePlayer(() =>
    setVoiceError('That voice preview is temporarily unavailable.'),
  )
  const voicePlayer: typeof player = {
    ...player,
    stop() {
      setVoiceError(null)
      player.stop()
    },
    toggle(name, speechRequest) {
      setVoiceError(null)
      player.toggle(name, speechRequest)
    },
  }
  return {
    voicePlayer,
    voiceError,
    stopVoiceButKeepError: player.stop,
  }
}
