/** The start and end of a part of a recording, in seconds. Example: one shot of a movie. */
export interface ClipRange {
  start: number
  end: number
}

/**
 * Minimum distance from the end of a recording when seeking, in seconds. At the very end, there may
 * be no frame to display.
 */
const LAST_FRAME_MARGIN_S = 0.1

/**
 * Seeks to a position as soon as the duration of the recording is known, and pauses there. If the
 * user clicks "Play" before that, playback starts at this position. Returns a function that cancels
 * the seeking.
 */
export function pauseAndSeek(media: HTMLMediaElement, time: number): () => void {
  const seekToTime = () => {
    const lastTime = Number.isFinite(media.duration)
      ? media.duration - LAST_FRAME_MARGIN_S
      : Infinity
    media.currentTime = Math.max(0, Math.min(time, lastTime))
  }
  media.pause()
  if (media.readyState > 0) seekToTime()
  else media.addEventListener('loadedmetadata', seekToTime)
  return () => media.removeEventListener('loadedmetadata', seekToTime)
}

export function playFromStart(media: HTMLMediaElement): void {
  media.currentTime = 0
  // Ignore the error if the browser blocks playback. Some browsers only allow it after a click on
  // the player itself.
  media.play().catch(() => {})
}

let playingMedia: HTMLMediaElement | null = null

/**
 * Allows only one player to play at a time: when this player starts, the previous one is paused.
 * Returns a function that stops listening.
 */
export function pauseOtherMediaOnPlay(media: HTMLMediaElement): () => void {
  const handlePlay = () => {
    if (playingMedia !== media) playingMedia?.pause()
    playingMedia = media
  }
  media.addEventListener('play', handlePlay)
  return () => {
    media.removeEventListener('play', handlePlay)
    if (playingMedia === media) playingMedia = null
  }
}

/** How far before its end a clip stops, in seconds. The last frame may belong to the next shot. */
const END_MARGIN_S = 0.04

/**
 * Limits playback to one part of a recording. At the end of the part, the player returns to its
 * start and pauses.
 */
export function restrictPlaybackToClip(
  media: HTMLMediaElement,
  { start, end }: ClipRange,
): () => void {
  const clipEnd = end - END_MARGIN_S
  let frame = 0
  const stopAndRewindAtClipEnd = () => {
    if (media.currentTime < clipEnd) return
    media.pause()
    media.currentTime = start
  }
  /**
   * Checks in each animation frame whether the end of the part was reached. Browsers fire
   * `timeupdate` only about four times a second, which would stop playback several frames too late.
   */
  const checkPlaybackEndEachFrame = () => {
    stopAndRewindAtClipEnd()
    if (!media.paused) frame = requestAnimationFrame(checkPlaybackEndEachFrame)
  }
  const handlePlay = () => {
    if (media.currentTime < start || media.currentTime >= clipEnd) media.currentTime = start
    cancelAnimationFrame(frame)
    checkPlaybackEndEachFrame()
  }
  if (!media.paused) handlePlay()
  media.addEventListener('play', handlePlay)
  media.addEventListener('timeupdate', stopAndRewindAtClipEnd)
  return () => {
    cancelAnimationFrame(frame)
    media.removeEventListener('play', handlePlay)
    media.removeEventListener('timeupdate', stopAndRewindAtClipEnd)
  }
}
