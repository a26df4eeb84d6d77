export interface PlaybackEvents {
  onPlaying(): void
  /** It is over, or there was a problem. */
  onEnd(problem?: PlaybackProblem): void
}

/** It never started, it can't be read, or the browser doesn't let it play. */
export type PlaybackProblem = 'silent' | 'broken' | 'refused'

/** Plays a sound once; the result stops it. */
export type PlaySound = (sound: Blob, events: PlaybackEvents) => () => void

/** Once stopped, or at its end, nothing of the sound is left. */
export const playSound: PlaySound = (sound, { onPlaying, onEnd }) => {
  const address = URL.createObjectURL(sound)
  const audio = new Audio(address)
  const events = new AbortController()
  const stop = () => {
    if (events.signal.aborted) return
    events.abort()
    audio.pause()
    audio.removeAttribute('src')
    URL.revokeObjectURL(address)
  }
  const end: PlaybackEvents['onEnd'] = (problem) => {
    if (events.signal.aborted) return
    stop()
    onEnd(problem)
  }
  audio.addEventListener('playing', onPlaying, { signal: events.signal, once: true })
  audio.addEventListener('ended', () => end(), { signal: events.signal })
  audio.addEventListener('error', () => end('broken'), { signal: events.signal })
  audio.play().catch(() => end('refused'))
  return stop
}
