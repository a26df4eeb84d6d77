import { useState } from 'react'
import { Button, HintText, SegmentedControlField, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getShotClip, getPlannedShotOrFirst } from '../plannedShots.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'

interface RenderPlayerProps {
  render: VideoRender
}

/**
 * When the user plays a shot of the movie, playback begins this many seconds after its start. The
 * exact start would show the end of the previous shot.
 */
const SEEK_OFFSET_S = 0.12

const SOURCES = [
  { value: 'mix', label: 'Final mix' },
  { value: 'raw', label: 'Raw source' },
] as const

/** Plays the movie, one of its shots, or the saved clip of that shot. */
export function RenderedVideoPlayer({ render }: RenderPlayerProps) {
  const studio = useVideoStudio()
  const { selectedShotNumber, sourceClip, clipOnly } = useVideo((state) => ({
    selectedShotNumber: state.selectedShotNumber,
    sourceClip: state.sourceClip,
    clipOnly: state.clipOnly,
  }))
  const shot = getPlannedShotOrFirst(render, selectedShotNumber)
  const clip = getShotClip(render, shot?.index)
  const isSourceSelected = sourceClip?.render === render.id && sourceClip.shot === shot?.index
  // Without a finished movie, only the original clip of the selected shot can be played.
  const mustPlaySource = clipOnly && !render.file_id
  const isRaw = clip !== undefined && (isSourceSelected || mustPlaySource)
  const [isPlayRequested, setPlayRequested] = useState(false)
  // Only "Play full movie" starts playback automatically. Reset this as soon as a single clip is
  // shown, so that returning to the movie in another way doesn't start it.
  if (clipOnly && isPlayRequested) setPlayRequested(false)
  const videoToPlay = getVideoToPlay()
  if (!videoToPlay) return null
  const { caption, ...playerProps } = videoToPlay
  const hasMovie = render.file_id !== null
  return (
    <div className="qv-render-player">
      <StudioMediaPlayer kind="video" {...playerProps} />
      <Toolbar>
        <HintText as="span">{caption}</HintText>
        {hasMovie && shot && (
          <Button
            size="small"
            tone="quiet"
            onClick={() => {
              setPlayRequested(clipOnly)
              studio.set({ clipOnly: !clipOnly, sourceClip: null })
            }}
          >
            {clipOnly ? 'Play full movie' : 'Preview this clip'}
          </Button>
        )}
        {hasMovie && clip && shot && (
          <SegmentedControlField
            label="Sound to play"
            hideLabel
            value={isRaw ? 'raw' : 'mix'}
            onChange={(source) =>
              studio.set(
                source === 'mix'
                  ? { sourceClip: null }
                  : { sourceClip: { render: render.id, shot: shot.index }, clipOnly: true },
              )
            }
            options={SOURCES}
          />
        )}
      </Toolbar>
    </div>
  )

  function getVideoToPlay() {
    if (isRaw && clip && shot)
      return {
        fileId: clip.file_id,
        label: `Raw source shot ${shot.index}`,
        seekTo: 0,
        clipRange: { start: 0, end: shot.seconds },
        caption: 'Source clip · original sound and no added captions',
      }
    if (!render.file_id) return null
    if (clipOnly && shot)
      return {
        fileId: render.file_id,
        label: `Final mix of shot ${shot.index}`,
        seekTo: shot.start + SEEK_OFFSET_S,
        clipRange: { start: shot.start, end: shot.start + shot.seconds },
        caption: `Shot ${shot.index} · final mix only`,
      }
    return {
      fileId: render.file_id,
      label: `Final video revision ${render.revision}`,
      shouldPlay: isPlayRequested,
      caption: 'Full assembled movie',
    }
  }
}
