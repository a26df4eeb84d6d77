import { Film, Type } from 'lucide-react'
import { HintText } from '../../../kit/ui/index.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import {
  getSavedClip,
  getPreviewTimeOfShot,
  getPlannedShotOrFirst,
  formatShotTimeRange,
} from '../plannedShots.ts'
import { getRenderPlan } from '../renders.ts'
import type { PlanShot, VideoRender } from '../renderRecords.ts'
import { selectMovieShot } from '../studio/selectRenderOrShot.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { SelectedShotDetails } from './SelectedShotDetails.tsx'
import { UnsavedBriefNotice } from './UnsavedBriefNotice.tsx'

interface TimelineProps {
  render: VideoRender
}

/** The timeline of a movie, with all of its shots. The width of each shot depends on its length. */
export function MovieTimeline({ render }: TimelineProps) {
  const studio = useVideoStudio()
  const selectedShot = useVideo((state) => getPlannedShotOrFirst(render, state.selectedShotNumber))
  const shots = getRenderPlan(render)?.shots ?? []
  if (!selectedShot) return null
  return (
    <section className="qv-timeline" aria-label="Timeline">
      <h4>Timeline · {formatCountWithNoun(shots.length, 'shot')}</h4>
      {render.file_id && (
        <HintText>
          Select a shot to preview only that clip. Play full movie whenever you want.
        </HintText>
      )}
      <div className="qv-timeline-shots">
        {shots.map((shot) => (
          <button
            key={shot.index}
            type="button"
            className="qv-timeline-shot qv-shape-container"
            style={{ flexGrow: shot.seconds }}
            aria-pressed={shot.index === selectedShot.index}
            onClick={() => selectMovieShot(studio, shot.index)}
          >
            <span className="qv-timeline-picture">
              <ShotThumbnail render={render} shot={shot} />
            </span>
            <span>{getShotName(shot)}</span>
            <small>{formatShotTimeRange(shot)}</small>
          </button>
        ))}
      </div>
      <UnsavedBriefNotice />
      <SelectedShotDetails render={render} shot={selectedShot} />
    </section>
  )
}

function getShotName({ kind, index }: PlanShot): string {
  if (kind === 'title') return 'Title'
  return kind === 'image' ? 'Still' : `Shot ${index}`
}

interface ShotFrameProps extends TimelineProps {
  shot: PlanShot
}

function ShotThumbnail({ render, shot }: ShotFrameProps) {
  const label = `Shot ${shot.index} frame`
  const clip = getSavedClip(render, shot.index)
  if (clip) return <VideoPosterFrame fileId={clip.file_id} label={label} />
  if (render.file_id)
    return (
      <VideoPosterFrame fileId={render.file_id} time={getPreviewTimeOfShot(shot)} label={label} />
    )
  return shot.kind === 'title' ? <Type aria-hidden="true" /> : <Film aria-hidden="true" />
}
