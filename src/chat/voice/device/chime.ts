import { playTone, playInaudibleTone, resumeOrCreateAudioContext } from './tones.ts'

const BASE_FREQUENCY = 261.6
/** The frequencies of the sound as multiples of `BASE_FREQUENCY`, with their initial volume. */
const OVERTONES = [
  [1, 0.07],
  [4, 0.015],
  [10, 0.005],
] as const
const FIRST_DELAY_MS = 300
const INTERVAL_MS = 3000
/** Minimum silence between speech and the next chime. */
const SILENCE_MS = 2800

/**
 * Plays a soft chime every few seconds while the user waits in silence. Returns a function that
 * stops it.
 */
export function startWaitingChime(getLastSpokenAt: () => number): () => void {
  let context: AudioContext | null = null
  const chimeIfSilent = () => {
    if (Date.now() - getLastSpokenAt() < SILENCE_MS) return
    try {
      context = resumeOrCreateAudioContext(context)
      playChime(context)
    } catch (error) {
      console.warn('Audio chime error:', error)
    }
  }

  try {
    context = resumeOrCreateAudioContext(context)
    playInaudibleTone(context, 0.5)
  } catch {
    // Ignore the error, because the first chime tries again to start the audio.
  }
  let timer = setTimeout(function next() {
    chimeIfSilent()
    timer = setTimeout(next, INTERVAL_MS)
  }, FIRST_DELAY_MS)
  return () => {
    clearTimeout(timer)
    void context?.close().catch(() => {})
  }
}

function playChime(context: AudioContext): void {
  const now = context.currentTime
  for (const [multiple, loudness] of OVERTONES)
    playTone(context, {
      pitch: BASE_FREQUENCY * multiple,
      seconds: 1.3,
      setVolume(gain) {
        gain.setValueAtTime(loudness, now)
        gain.exponentialRampToValueAtTime(loudness * 0.3, now + 0.1)
        gain.exponentialRampToValueAtTime(0.0001, now + 1.2)
      },
    })
}
