import { createClient } from '../../../lib/http.ts'
import type { VoiceRecord } from './contract.ts'
import type { VoiceCore } from './core.ts'
import { stopSpeech } from './speech.ts'

const service = createClient({ fallback: 'The voices could not be loaded.' })

export async function loadVoices(voice: VoiceCore): Promise<void> {
  try {
    const { voices } = await service<{ voices?: VoiceRecord[] }>('/api/voice/voices')
    voice.setState({ availableVoices: Array.isArray(voices) ? voices : [] })
  } catch (error) {
    console.error('Failed to fetch voices:', error)
  }
}

/** Takes effect at once, so what is being said stops. */
export function setSelectedVoice(voice: VoiceCore, key: string): void {
  stopSpeech(voice)
  voice.setState({ selectedVoice: key })
}
