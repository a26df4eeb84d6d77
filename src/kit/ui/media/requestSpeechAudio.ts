import { createHttpClient } from '../../../lib/http.ts'

/**
 * Request to speak a text: the text, the voice, and the turn of the voice conversation that it
 * belongs to.
 */
export interface SpeechRequest {
  text: string
  voice: string
  /**
   * The persona that speaks. Only needed if the voice belongs to another persona, because a custom
   * persona uses the voice of a predefined one.
   */
  persona?: string
  stream?: boolean
  voice_turn_id?: string | null
  thread_id?: number | undefined
}

const service = createHttpClient({
  fallbackMessage: (status) => `Voice request failed (${status})`,
})

export async function requestSpeechAudio(
  speechRequest: SpeechRequest,
  limits: { signal: AbortSignal; timeoutMs?: number },
): Promise<Blob> {
  const sound = await service('/api/voice/speak', {
    method: 'POST',
    json: speechRequest,
    headers: { Accept: 'audio/mpeg,audio/*' },
    read: 'blob',
    ...limits,
  })
  if (sound.size === 0 || /json|text\//.test(sound.type))
    throw new Error('Empty or invalid voice response')
  return sound
}
