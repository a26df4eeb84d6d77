import type { PlaySound } from './playSound.ts'

/** Plays a sound. Resolves when it has ended, or when `signal` is aborted. */
export function playSoundToEnd(
  player: { play: PlaySound },
  sound: Blob,
  { signal, onPlaying = () => {} }: { signal: AbortSignal; onPlaying?: () => void },
): Promise<void> {
  return new Promise((done, fail) => {
    if (signal.aborted) return done()
    const stop = player.play(sound, {
      onPlaying,
      onEnd: (problem) => (problem ? fail(new Error(problem)) : done()),
    })
    signal.addEventListener('abort', () => {
      stop()
      done()
    })
  })
}
