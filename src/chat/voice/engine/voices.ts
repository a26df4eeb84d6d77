import { list, object, text, textId } from '../../../lib/read.ts'
import { sendRequest } from '../../engine/service.ts'
import type { VoiceCore } from './core.ts'
import { stopSpeech } from './speech.ts'

const readVoices = object({
  voices: list(object({ key: textId, name: text, description: text })),
})

export async function loadVoices(voice: VoiceCore): Promise<void> {
  voice.setState({ hasNoVoices: false })
  try {
    const { voices: availableVoices } = await sendRequest('/api/voice/voices', { read: readVoices })
    voice.setState({ availableVoices, hasNoVoices: availableVoices.length === 0 })
  } catch (error) {
    console.error('Failed to fetch voices:', error)
    voice.setState({ hasNoVoices: true })
  }
}

/** Changes the voice immediately. Stops the current speech, which still uses the previous voice. */
export function setSelectedVoice(voice: VoiceCore, key: string): void {
  stopSpeech(voice)
  voice.setState({ selectedVoice: key })
}
