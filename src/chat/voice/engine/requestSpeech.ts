import { createClient } from '../../../lib/http.ts'

/** What is to be said, by whom, and for which turn. */
export interface SpeechOrder {
  text: string
  voice: string
  stream?: true
  voice_turn_id?: string | null
  thread_id?: number | undefined
}

const service = createClient({ fallback: (status) => `Voice request failed (${status})` })

export async function requestSpeech(
  order: SpeechOrder,
  limits: { signal: AbortSignal; timeoutMs?: number },
): Promise<Blob> {
  const sound = await service<Blob>('/api/voice/speak', {
    method: 'POST',
    json: order,
    read: 'blob',
    ...limits,
  })
  if (sound.size === 0 || /json|text\//.test(sound.type))
    throw new Error('Empty or invalid voice response')
  return sound
}

/** Tells the service how long the user waited for the first sound. */
export function reportTimeToFirstAudio(ms: number): void {
  service('/api/voice/timing', {
    method: 'POST',
    json: { ttfa_ms: ms },
    keepalive: true,
    read: 'response',
  }).catch(() => {})
}
