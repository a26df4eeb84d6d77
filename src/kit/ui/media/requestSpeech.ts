import { createClient } from '../../../lib/http.ts'

/** What is to be said, by whom, and for which turn. */
export interface SpeechOrder {
  text: string
  voice: string
  /** Whose words they are, where that isn't the voice's own persona. */
  persona?: string
  stream?: boolean
  voice_turn_id?: string | null
  thread_id?: number | undefined
}

const service = createClient({ fallback: (status) => `Voice request failed (${status})` })

export async function requestSpeech(
  order: SpeechOrder,
  limits: { signal: AbortSignal; timeoutMs?: number },
): Promise<Blob> {
  const sound = await service('/api/voice/speak', {
    method: 'POST',
    json: order,
    headers: { Accept: 'audio/mpeg,audio/*' },
    read: 'blob',
    ...limits,
  })
  if (sound.size === 0 || /json|text\//.test(sound.type))
    throw new Error('Empty or invalid voice response')
  return sound
}
