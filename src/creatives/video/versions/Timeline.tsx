/*
 * Draws the shots of a version as a row of buttons and puts the details of the selected one below.
 * A click goes to chooseShot, the shared state changes, and the selected shot is derived from it
 * again, so the pressed button and the details stay in step. Pictures come from the best source
 * that exists for each shot.
 */
import { Film, Type } from 'lucide-react'
import { Hint } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import {
  getClip,
  getFrameTime,
  getPlan,
  getShot,
  formatTimeRange,
  type PlanShot,
  type VideoRender,
} from '../renders.ts'
import { chooseShot } from '../studio/chooseVersion.ts'
import { useVideo, useVideoStudio } from '../useVideo.ts'
import { ShotDetail } from './ShotDetail.tsx'
import { UnsavedBriefNotice } from './UnsavedBriefNotice.tsx'

interface TimelineProps {
  render: VideoRender
}

/** The timeline of a movie, with all of its shots. The width of each shot depends on its length. */
export function Timeline({ render }: TimelineProps) {
  const studio = useVideoStudio()
  // Looked up in this render's own plan data from the number in the state, so the same stored
  // number can lead to a different shot in another version.
  const selectedShot = useVideo((state) => getShot(render, state.shot))
  const shots = getPlan(render)?.shots ?? []
  // Without a shot to show, the whole section is left out, including its heading. In the row,
  // flexGrow is the length in seconds: shots of 4 and 2 seconds share the spare width two to one.
  if (!selectedShot) return null
  return (
    <section className="qv-timeline" aria-label="Timeline">
      <h4>Timeline · {plural(shots.length, 'shot')}</h4>
      {render.file_id && (
        <Hint>Select a shot to preview only that clip. Play full movie whenever you want.</Hint>
      )}
      <div className="qv-timeline-shots">
        {shots.map((shot) => (
          <button
            key={shot.index}
            type="button"
            className="qv-timeline-shot qv-shape-container"
            style={{ flexGrow: shot.seconds }}
            aria-pressed={shot.index === selectedShot.index}
            onClick={() => chooseShot(studio, shot.index)}
          >
            <span className="qv-timeline-picture">
              <ShotFrame render={render} shot={shot} />
            </span>
            <span>{getShotName(shot)}</span>
            <small>{formatTimeRange(shot)}</small>
          </button>
        ))}
      </div>
      <UnsavedBriefNotice />
      <ShotDetail render={render} shot={selectedShot} />
    </section>
  )
}

/**
 * Only ordinary shots show their number. A title in third place reads "Title", an image "Still",
 * and other kinds "Shot 3".
 */
function getShotName({ kind, index }: PlanShot): string {
  if (kind === 'title') return 'Title'
  return kind === 'image' ? 'Still' : `Shot ${index}`
}

interface ShotFrameProps extends TimelineProps {
  shot: PlanShot
}

function ShotFrame({ render, shot }: ShotFrameProps) {
  const label = `Shot ${shot.index} frame`
  // The shot's own clip is preferred and needs no time. The full movie does, because its frame has
  // to be taken from within this shot.
  const clip = getClip(render, shot.index)
  if (clip) return <VideoPosterFrame fileId={clip.file_id} label={label} />
  if (render.file_id)
    return <VideoPosterFrame fileId={render.file_id} time={getFrameTime(shot)} label={label} />
  // Reached only when there is neither a clip nor a movie, as for a plan that hasn't been
  // generated. The icons are hidden from screen readers because the button already contains the
  // shot's name.
  return shot.kind === 'title' ? <Type aria-hidden="true" /> : <Film aria-hidden="true" />
}
