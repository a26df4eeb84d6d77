import { service } from '../../engine/service.ts'
import type { VoiceRecord } from './contract.ts'
import type { VoiceCore } from './core.ts'
import { stopSpeech } from './speech.ts'

export async function loadVoices(voice: VoiceCore): Promise<void> {
  voice.setState({ hasNoVoices: false })
  try {
    const { voices } = await service<{ voices?: VoiceRecord[] }>('/api/voice/voices')
    const availableVoices = Array.isArray(voices) ? voices : []
    voice.setState({ availableVoices, hasNoVoices: availableVoices.length === 0 })
  } catch (error) {
    console.error('Failed to fetch voices:', error)
    voice.setState({ hasNoVoices: true })
  }
}

/** Takes effect at once, so what is being said stops. */
export function setSelectedVoice(voice: VoiceCore, key: string): void {
  stopSpeech(voice)
  voice.setState({ selectedVoice: key })
}
