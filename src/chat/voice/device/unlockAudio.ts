import { playUnheard, wake } from './tones.ts'

let context: AudioContext | null = null

/** A tone that nobody hears, played inside a press: some browsers allow later sounds only then. */
export function unlockAudio(): void {
  try {
    context = wake(context)
    // A context that runs on keeps the machine's speaker awake.
    playUnheard(context, 0.05).addEventListener('ended', () => void context?.suspend())
  } catch {
    // Without it, sounds may still play.
  }
}
