export interface PlaybackEvents {
  onPlaying(): void
  /** Called when the sound has ended, or with the reason why it couldn't be played. */
  onEnd(problem?: PlaybackProblem): void
}

/**
 * Why a sound couldn't be played: it never started (`silent`), can't be decoded (`broken`), or was
 * blocked by the browser (`refused`).
 */
export type PlaybackProblem = 'silent' | 'broken' | 'refused'

/** Plays a sound once, and returns a function that stops it. */
export type PlaySound = (sound: Blob, events: PlaybackEvents) => () => void

/** Plays a sound in the browser, and releases its resources once it has ended or was stopped. */
export const playSound: PlaySound = (sound, { onPlaying, onEnd }) => {
  const address = URL.createObjectURL(sound)
  const audio = new Audio(address)
  const events = new AbortController()
  const stopPlayback = () => {
    if (events.signal.aborted) return
    events.abort()
    audio.pause()
    audio.removeAttribute('src')
    URL.revokeObjectURL(address)
  }
  const end: PlaybackEvents['onEnd'] = (problem) => {
    if (events.signal.aborted) return
    stopPlayback()
    onEnd(problem)
  }
  audio.addEventListener('playing', onPlaying, { signal: events.signal, once: true })
  audio.addEventListener('ended', () => end(), { signal: events.signal })
  audio.addEventListener('error', () => end('broken'), { signal: events.signal })
  audio.play().catch(() => end('refused'))
  return stopPlayback
}
