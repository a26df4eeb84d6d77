import { createClient } from '../../../lib/http.ts'
import { session } from '../../../lib/session.ts'
import { localStore, STORAGE_KEYS } from '../../../lib/storage.ts'
import type { VoiceRecord } from './contract.ts'
import type { VoiceCore } from './core.ts'
import { stopSpeech } from './speech.ts'

const DEFAULT = 'quorvin'
const service = createClient({ fallback: 'The voices could not be loaded.' })

/** A persona of the account's own brings its voice along; with any other, the user's choice counts. */
export function firstVoice(): string {
  const { persona, personaProfile } = session()
  if (persona === 'custom') return personaProfile?.voice_key || DEFAULT
  return localStore.read(STORAGE_KEYS.voice) || persona || DEFAULT
}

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
