import { sendRequest } from '../../engine/service.ts'

/**
 * Measures how long the user waits for the first sound of a spoken answer, and reports this to the
 * service.
 */
export function createFirstSoundTimer() {
  let firstRequestAt: number | null = null
  let hasPlayed = false
  return {
    /** Call this when any sound is requested. */
    handleRequest() {
      firstRequestAt ??= performance.now()
    },
    /** Call this when any sound starts playing. */
    handlePlaying() {
      if (firstRequestAt === null || hasPlayed) return
      hasPlayed = true
      const ms = Math.round(performance.now() - firstRequestAt)
      console.info(`[TTS] Time to first audio: ${ms}ms`)
      reportTimeToFirstAudio(ms)
    },
  }
}

function reportTimeToFirstAudio(ms: number): void {
  sendRequest('/api/voice/timing', {
    method: 'POST',
    json: { ttfa_ms: ms },
    keepalive: true,
    read: 'response',
  }).catch(() => {})
}
