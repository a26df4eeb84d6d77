import type { ComponentProps } from 'react'
import type { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getSavedClip } from '../plannedShots.ts'
import type { PlanShot, RenderClip, VideoRender } from '../renderRecords.ts'
import type { VideoState } from '../studio/videoState.ts'

interface VideoToPlay extends Pick<
  ComponentProps<typeof StudioMediaPlayer>,
  'fileId' | 'label' | 'seekTo' | 'clipRange'
> {
  source: 'movie' | 'saved clip'
  caption: string
}

/**
 * Returns what the player plays, or null if there is nothing yet:
 * - the saved clip of a shot, if the user has selected it, or if the movie isn't finished
 * - only one shot of the movie
 * - the whole movie
 */
export function getVideoToPlay(
  render: VideoRender,
  shot: PlanShot | undefined,
  { playsOnlyShot, selectedSavedClip }: Pick<VideoState, 'playsOnlyShot' | 'selectedSavedClip'>,
): VideoToPlay | null {
  const movieFileId = render.file_id
  const savedClip = shot && getSavedClip(render, shot.index)
  const isSavedClipSelected =
    selectedSavedClip?.renderId === render.id && selectedSavedClip.shot === shot?.index
  if (savedClip && isSavedClipSelected) return getSavedClipToPlay(savedClip, shot)

  if (movieFileId === null) {
    // Without a finished movie, only the saved clip of the shot can be played.
    return savedClip && playsOnlyShot ? getSavedClipToPlay(savedClip, shot) : null
  }
  if (playsOnlyShot && shot) return getShotOfMovieToPlay(movieFileId, shot)
  return {
    source: 'movie',
    fileId: movieFileId,
    label: `Final video revision ${render.revision}`,
    caption: 'Full assembled movie',
  }
}

const getSavedClipToPlay = (savedClip: RenderClip, shot: PlanShot): VideoToPlay => ({
  source: 'saved clip',
  fileId: savedClip.file_id,
  label: `Raw source shot ${shot.index}`,
  seekTo: 0,
  clipRange: { start: 0, end: shot.seconds },
  caption: 'Source clip · original sound and no added captions',
})

const getShotOfMovieToPlay = (movieFileId: number, shot: PlanShot): VideoToPlay => ({
  source: 'movie',
  fileId: movieFileId,
  label: `Final mix of shot ${shot.index}`,
  seekTo: shot.start + SEEK_OFFSET_SECONDS,
  clipRange: { start: shot.start, end: shot.start + shot.seconds },
  caption: `Shot ${shot.index} · final mix only`,
})

/**
 * When the user plays a shot of the movie, playback begins this many seconds after its start. The
 * exact start would show the end of the previous shot.
 */
const SEEK_OFFSET_SECONDS = 0.12
