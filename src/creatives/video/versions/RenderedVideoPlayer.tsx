import { useState } from 'react'
import { Button, HintText, SegmentedControlField, Toolbar } from '../../../kit/ui/index.ts'
import { StudioMediaPlayer } from '../../media/StudioMediaPlayer.tsx'
import { getSavedClip, getPlannedShotOrFirst } from '../plannedShots.ts'
import type { VideoRender } from '../renderRecords.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { getVideoToPlay } from './getVideoToPlay.ts'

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
  const playShotOfMovie = () => studio.setState({ playsOnlyShot: true, selectedSavedClip: null })
  const playSavedClip = (shotNumber: number) =>
    studio.setState({
      playsOnlyShot: true,
      selectedSavedClip: { renderId: render.id, shot: shotNumber },
    })

  if (!video) return null
  const { source, caption, ...playerProps } = video
  const hasMovie = render.file_id !== null
  return (
    <div className="qv-render-player">
      <StudioMediaPlayer kind="video" {...playerProps} shouldPlay={startsAutomatically} />
      <Toolbar>
        <HintText as="span">{caption}</HintText>
        {hasMovie && shot && (
          <Button
            size="small"
            tone="quiet"
            onClick={playsOnlyShot ? playFullMovie : playShotOfMovie}
          >
            {playsOnlyShot ? 'Play full movie' : 'Preview this clip'}
          </Button>
        )}
        {hasMovie && shot && getSavedClip(render, shot.index) && (
          <SegmentedControlField
            label="Sound to play"
            hideLabel
            value={source}
            onChange={(newSource) =>
              newSource === 'movie' ? playShotOfMovie() : playSavedClip(shot.index)
            }
            options={SOUNDS}
          />
        )}
      </Toolbar>
    </div>
  )
}
