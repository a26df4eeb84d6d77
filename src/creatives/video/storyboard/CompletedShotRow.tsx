import { Button, Section, Toolbar } from '../../../kit/ui/index.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import { getSavedClip, getPreviewTimeOfShot, formatShotTimeRange } from '../plannedShots.ts'
import type { PlanShot, RenderClip, VideoRender } from '../renderRecords.ts'
import { openShotInPlayer } from '../studio/selectRenderOrShot.ts'
import { useVideoStudio } from '../useVideo.ts'

interface CompletedShotRowProps {
  render: VideoRender
  shot: PlanShot
}

const KINDS: Record<PlanShot['kind'], string> = {
  title: 'Title card',
  image: 'Still image',
  generated: 'Video',
  reuse: 'Video',
}

/** One shot in the storyboard of a finished movie, with its actions. */
export function CompletedShotRow({ render, shot }: CompletedShotRowProps) {
  const studio = useVideoStudio()
  const { index, prompt, caption, voiceover } = shot
  return (
    <Section
      title={`Shot ${index} · ${formatShotTimeRange(shot)}`}
      hint={`${KINDS[shot.kind]} · ${(prompt || caption || 'Saved visual').slice(0, 115)}`}
      icon={
        <ShotThumb
          render={render}
          shot={shot}
          clip={getSavedClip(render, index)}
          movieFrameLabel={`Shot ${index} delivered frame`}
          clipFrameLabel={`Shot ${index} source frame`}
        />
      }
    >
      <p>
        <strong>Shot direction:</strong> {prompt || 'Fixed visual or title card.'}
      </p>
      {caption && (
        <p>
          <strong>Caption:</strong> {caption}
        </p>
      )}
      {voiceover && (
        <p>
          <strong>Spoken line:</strong> {voiceover}
        </p>
      )}
      <Toolbar>
        <Button size="small" onClick={() => openShotInPlayer(studio, render.id, index)}>
          Edit this shot in the timeline
        </Button>
      </Toolbar>
    </Section>
  )
}

interface ShotThumbProps extends CompletedShotRowProps {
  clip: RenderClip | undefined
  /** Alternative text if the frame is taken from the movie. */
  movieFrameLabel: string
  /** Alternative text if the frame is taken from the shot's clip. */
  clipFrameLabel: string
}

/**
 * Shows a frame of a shot. It is taken from the finished movie or, if there is none yet, from the
 * saved clip of the shot.
 */
export function ShotThumb({ render, shot, clip, movieFrameLabel, clipFrameLabel }: ShotThumbProps) {
  if (render.file_id)
    return (
      <span className="qv-shot-thumb">
        <VideoPosterFrame
          fileId={render.file_id}
          time={getPreviewTimeOfShot(shot)}
          label={movieFrameLabel}
        />
      </span>
    )
  if (clip)
    return (
      <span className="qv-shot-thumb">
        <VideoPosterFrame fileId={clip.file_id} label={clipFrameLabel} />
      </span>
    )
  return <span />
}
