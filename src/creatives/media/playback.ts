/** A part of a recording, in seconds: one shot of a movie. */
export interface ClipRange {
  start: number
  end: number
}

/** Seeking to the very end would show what comes after the last picture. */
const END_S = 0.1

/**
 * Rests at one moment, as soon as the length is known; whoever presses "Play" before that watches from
 * there. Returns what gives that up.
 */
export function showMoment(media: HTMLMediaElement, at: number): () => void {
  const show = () => {
    const last = Number.isFinite(media.duration) ? media.duration - END_S : Infinity
    media.currentTime = Math.max(0, Math.min(at, last))
  }
  media.pause()
  if (media.readyState > 0) show()
  else media.addEventListener('loadedmetadata', show)
  return () => media.removeEventListener('loadedmetadata', show)
}

export function playFromStart(media: HTMLMediaElement): void {
  media.currentTime = 0
  // Some browsers want a press on the player itself.
  media.play().catch(() => {})
}

let heard: HTMLMediaElement | null = null

/** Whatever begins to play takes the sound from what has played until then. */
export function playAlone(media: HTMLMediaElement): () => void {
  const begin = () => {
    if (heard !== media) heard?.pause()
    heard = media
  }
  media.addEventListener('play', begin)
  return () => {
    media.removeEventListener('play', begin)
    if (heard === media) heard = null
  }
}

/** Its last picture may belong to what follows. */
const LAST_S = 0.04

/** Keeps playing within one part: from its end it goes back to its start, and rests there. */
export function keepToClip(media: HTMLMediaElement, { start, end }: ClipRange): () => void {
  const last = end - LAST_S
  let frame = 0
  const stop = () => {
    if (media.currentTime < last) return
    media.pause()
    media.currentTime = start
  }
  /** The element tells its time four times a second, which is too late by several pictures. */
  const watch = () => {
    stop()
    if (!media.paused) frame = requestAnimationFrame(watch)
  }
  const begin = () => {
    if (media.currentTime < start || media.currentTime >= last) media.currentTime = start
    cancelAnimationFrame(frame)
    watch()
  }
  if (!media.paused) begin()
  media.addEventListener('play', begin)
  media.addEventListener('timeupdate', stop)
  return () => {
    cancelAnimationFrame(frame)
    media.removeEventListener('play', begin)
    media.removeEventListener('timeupdate', stop)
  }
}
