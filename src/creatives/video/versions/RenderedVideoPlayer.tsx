import { useState, type ComponentProps } from 'react'
import { Button, HintText, SegmentedControlField, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getSavedClip, getPlannedShotOrFirst } from '../plannedShots.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'
import type { VideoState } from '../studio/videoState.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'

interface RenderPlayerProps {
  render: VideoRender
}

const SOUNDS = [
  { value: 'movie', label: 'Final mix' },
  { value: 'saved clip', label: 'Raw source' },
] as const

/**
 * Plays the movie, only one of its shots, or the saved clip of that shot. The saved clip has its
 * original sound and no captions.
 */
export function RenderedVideoPlayer({ render }: RenderPlayerProps) {
  const studio = useVideoStudio()
  const { selectedShotNumber, playsOnlyShot, selectedSavedClip } = useVideo((state) => ({
    selectedShotNumber: state.selectedShotNumber,
    playsOnlyShot: state.playsOnlyShot,
    selectedSavedClip: state.selectedSavedClip,
  }))
  const shot = getPlannedShotOrFirst(render, selectedShotNumber)
  const video = getVideoToPlay(render, shot, { playsOnlyShot, selectedSavedClip })

  // Only "Play full movie" starts playback automatically. Reset this as soon as a single shot is
  // shown, so that returning to the movie in another way doesn't start it.
  const [startsAutomatically, setStartsAutomatically] = useState(false)
  if (playsOnlyShot && startsAutomatically) setStartsAutomatically(false)
  const playFullMovie = () => {
    setStartsAutomatically(true)
    studio.setState({ playsOnlyShot: false, selectedSavedClip: null })
  }
  const playOnlyShot = () => studio.setState({ playsOnlyShot: true, selectedSavedClip: null })

  if (!video) return null
  const { source, caption, ...playerProps } = video
  const hasMovie = render.file_id !== null
  return (
    <div className="qv-render-player">
      <StudioMediaPlayer kind="video" {...playerProps} shouldPlay={startsAutomatically} />
      <Toolbar>
        <HintText as="span">{caption}</HintText>
        {hasMovie && shot && (
          <Button size="small" tone="quiet" onClick={playsOnlyShot ? playFullMovie : playOnlyShot}>
            {playsOnlyShot ? 'Play full movie' : 'Preview this clip'}
          </Button>
        )}
        {hasMovie && shot && getSavedClip(render, shot.index) && (
          <SegmentedControlField
            label="Sound to play"
            hideLabel
            value={source}
            onChange={(newSource) =>
              studio.setState(
                newSource === 'movie'
                  ? { selectedSavedClip: null }
                  : {
                      selectedSavedClip: { renderId: render.id, shot: shot.index },
                      playsOnlyShot: true,
                    },
              )
            }
            options={SOUNDS}
          />
        )}
      </Toolbar>
    </div>
  )
}

interface VideoToPlay extends Pick<
  ComponentProps<typeof StudioMediaPlayer>,
  'fileId' | 'label' | 'seekTo' | 'clipRange'
> {
  source: 'movie' | 'saved clip'
  caption: string
}

/** Returns null if there is neither a movie nor a saved clip that can be played. */
function getVideoToPlay(
  render: VideoRender,
  shot: PlanShot | undefined,
  { playsOnlyShot, selectedSavedClip }: Pick<VideoState, 'playsOnlyShot' | 'selectedSavedClip'>,
): VideoToPlay | null {
  const movieFileId = render.file_id
  const savedClip = shot && getSavedClip(render, shot.index)
  const isSavedClipSelected =
    selectedSavedClip?.renderId === render.id && selectedSavedClip.shot === shot?.index
  // Without a finished movie, only the saved clip of the shot can be played.
  const mustPlaySavedClip = playsOnlyShot && movieFileId === null
  if (savedClip && (isSavedClipSelected || mustPlaySavedClip))
    return {
      source: 'saved clip',
      fileId: savedClip.file_id,
      label: `Raw source shot ${shot.index}`,
      seekTo: 0,
      clipRange: { start: 0, end: shot.seconds },
      caption: 'Source clip · original sound and no added captions',
    }

  if (movieFileId === null) return null
  if (playsOnlyShot && shot)
    return {
      source: 'movie',
      fileId: movieFileId,
      label: `Final mix of shot ${shot.index}`,
      seekTo: shot.start + SEEK_OFFSET_SECONDS,
      clipRange: { start: shot.start, end: shot.start + shot.seconds },
      caption: `Shot ${shot.index} · final mix only`,
    }
  return {
    source: 'movie',
    fileId: movieFileId,
    label: `Final video revision ${render.revision}`,
    caption: 'Full assembled movie',
  }
}

/**
 * When the user plays a shot of the movie, playback begins this many seconds after its start. The
 * exact start would show the end of the previous shot.
 */
const SEEK_OFFSET_SECONDS = 0.12
