import type { PlaybackEvents } from '../engine/contract.ts'

/** Plays a sound once. The result stops it; after that, and after its end, nothing of it is left. */
export function play(sound: Blob, { onPlaying, onEnd }: PlaybackEvents): () => void {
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
