/** A part of a recording, in seconds, such as one shot of a movie. */
export interface ClipRange {
  start: number
  end: number
}

/**
 * Stay this far before the end, in seconds. Seeking to the very end would go past the last frame.
 */
const END_S = 0.1

/**
 * Pauses at a position as soon as the duration is known. If the user clicks "Play" before that,
 * playback starts at this position. Returns a function that cancels it.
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
  // Some browsers only allow playback after a click on the player itself.
  media.play().catch(() => {})
}

let heard: HTMLMediaElement | null = null

/**
 * When this player starts, the one that was playing is paused. Returns a function that stops
 * listening.
 */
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

/** Stop this early, in seconds, because the last frame may belong to the next shot. */
const LAST_S = 0.04

/** Limits playback to one part. At its end, the player returns to its start and pauses. */
export function keepToClip(media: HTMLMediaElement, { start, end }: ClipRange): () => void {
  const last = end - LAST_S
  let frame = 0
  const stop = () => {
    if (media.currentTime < last) return
    media.pause()
    media.currentTime = start
  }
  /**
   * Browsers fire `timeupdate` only about four times a second, which would be several frames too
   * late.
   */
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
