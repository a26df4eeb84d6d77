import { useState } from 'react'
import { Button, HintText, SegmentedControlField, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getShotClip, getPlannedShotOrFirst } from '../plannedShots.ts'
import type { PlanShot, RenderClip, VideoRender } from '../renderRecords.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'

interface RenderPlayerProps {
  render: VideoRender
}

const SOUNDS = [
  { value: 'mix', label: 'Final mix' },
  { value: 'raw', label: 'Raw source' },
] as const

/**
 * Plays the movie, only one of its shots, or the saved clip of that shot. The clip has its original
 * sound and no captions.
 */
export function RenderedVideoPlayer({ render }: RenderPlayerProps) {
  const studio = useVideoStudio()
  const { selectedShotNumber, playsOnlyShot, selectedSavedClip } = useVideo((state) => ({
    selectedShotNumber: state.selectedShotNumber,
    playsOnlyShot: state.playsOnlyShot,
    selectedSavedClip: state.selectedSavedClip,
  }))
  const hasMovie = render.file_id !== null
  const shot = getPlannedShotOrFirst(render, selectedShotNumber)
  const savedClip = getShotClip(render, shot?.index)
  const isSavedClipSelected =
    selectedSavedClip?.renderId === render.id && selectedSavedClip.shot === shot?.index
  // Without a finished movie, only the saved clip of the shot can be played.
  const mustPlaySavedClip = playsOnlyShot && !hasMovie
  const playsSavedClip = savedClip !== undefined && (isSavedClipSelected || mustPlaySavedClip)

  // Only "Play full movie" starts playback automatically. Reset this as soon as a single shot is
  // shown, so that returning to the movie in another way doesn't start it.
  const [startsAutomatically, setStartsAutomatically] = useState(false)
  if (playsOnlyShot && startsAutomatically) setStartsAutomatically(false)

  const playFullMovie = () => {
    setStartsAutomatically(true)
    studio.setState({ playsOnlyShot: false, selectedSavedClip: null })
  }
  const previewShot = () => studio.setState({ playsOnlyShot: true, selectedSavedClip: null })

  const video =
    playsSavedClip && shot
      ? getSavedClipToPlay(savedClip, shot)
      : getMovieToPlay(render, playsOnlyShot ? shot : undefined)
  if (!video) return null
  const { caption, ...playerProps } = video
  return (
    <div className="qv-render-player">
      <StudioMediaPlayer kind="video" {...playerProps} shouldPlay={startsAutomatically} />
      <Toolbar>
        <HintText as="span">{caption}</HintText>
        {hasMovie && shot && (
          <Button size="small" tone="quiet" onClick={playsOnlyShot ? playFullMovie : previewShot}>
            {playsOnlyShot ? 'Play full movie' : 'Preview this clip'}
          </Button>
        )}
        {hasMovie && savedClip && shot && (
          <SegmentedControlField
            label="Sound to play"
            hideLabel
            value={playsSavedClip ? 'raw' : 'mix'}
            onChange={(sound) =>
              studio.setState(
                sound === 'mix'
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

const getSavedClipToPlay = ({ file_id }: RenderClip, { index, seconds }: PlanShot) => ({
  fileId: file_id,
  label: `Raw source shot ${index}`,
  seekTo: 0,
  clipRange: { start: 0, end: seconds },
  caption: 'Source clip · original sound and no added captions',
})

/**
 * When the user plays a shot of the movie, playback begins this many seconds after its start. The
 * exact start would show the end of the previous shot.
 */
const SEEK_OFFSET_SECONDS = 0.12

/** Returns what to play of the movie: only this shot or, without one, the whole movie. */
function getMovieToPlay({ file_id, revision }: VideoRender, shot: PlanShot | undefined) {
  if (!file_id) return null
  if (!shot)
    return {
      fileId: file_id,
      label: `Final video revision ${revision}`,
      caption: 'Full assembled movie',
    }
  const { index, start, seconds } = shot
  return {
    fileId: file_id,
    label: `Final mix of shot ${index}`,
    seekTo: start + SEEK_OFFSET_SECONDS,
    clipRange: { start, end: start + seconds },
    caption: `Shot ${index} · final mix only`,
  }
}
