import { playTone } from './chime.ts'

let context: AudioContext | null = null

/** A tone that nobody hears, played inside a press: some browsers allow later sounds only then. */
export function unlockAudio(): void {
  try {
    if (!context || context.state === 'closed') context = new AudioContext()
    if (context.state === 'suspended') void context.resume().catch(() => {})
    const tone = { pitch: 440, seconds: 0.05, shape: (gain: AudioParam) => (gain.value = 0.001) }
    // A context that runs on keeps the machine's speaker awake.
    playTone(context, tone).addEventListener('ended', () => void context?.suspend())
  } catch {
    // Without it, sounds may still play.
  }
}
