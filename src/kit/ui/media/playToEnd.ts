import type { PlaySound } from './playSound.ts'

/** Plays a sound; settles at its end, or as soon as `signal` stops it. */
export function playToEnd(
  device: { play: PlaySound },
  sound: Blob,
  { signal, onPlaying = () => {} }: { signal: AbortSignal; onPlaying?: () => void },
): Promise<void> {
  return new Promise((done, fail) => {
    if (signal.aborted) return done()
    const stop = device.play(sound, {
      onPlaying,
      onEnd: (problem) => (problem ? fail(new Error(problem)) : done()),
    })
    signal.addEventListener('abort', () => {
      stop()
      done()
    })
  })
}
