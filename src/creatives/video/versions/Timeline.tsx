import { Play, Type } from 'lucide-react'
import { Button, Hint, Notice, Toolbar } from '../../../kit/ui/index.ts'
import { plural } from '../../../lib/text.ts'
import { VideoPosterFrame } from '../../media/VideoPosterFrame.tsx'
import {
  clipOf,
  frameOf,
  planOf,
  shotOf,
  spanOf,
  type PlanShot,
  type VideoRender,
} from '../renders.ts'
import { chooseShot } from '../studio/chooseVersion.ts'
import { openVideo } from '../studio/openVideo.ts'
import { saveVideo } from '../studio/saveBrief.ts'
import { useBrief, useVideo, useVideoStudio } from '../useVideo.ts'
import { ShotDetail } from './ShotDetail.tsx'

interface TimelineProps {
  render: VideoRender
}

/** The shots of a version, each as wide as it is long. */
export function Timeline({ render }: TimelineProps) {
  const studio = useVideoStudio()
  const current = useVideo((state) => shotOf(render, state.shot))
  const shots = planOf(render)?.shots ?? []
  if (!current) return null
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
            aria-pressed={shot.index === current.index}
            onClick={() => chooseShot(studio, shot.index)}
          >
            <span className="qv-timeline-picture">
              <ShotFrame render={render} shot={shot} />
            </span>
            <span>{nameOf(shot)}</span>
            <small>{spanOf(shot)}</small>
          </button>
        ))}
      </div>
      <UnsavedBrief />
      <ShotDetail render={render} shot={current} />
    </section>
  )
}

function nameOf({ kind, index }: PlanShot): string {
  if (kind === 'title') return 'Title'
  return kind === 'image' ? 'Still' : `Shot ${index}`
}

interface ShotFrameProps extends TimelineProps {
  shot: PlanShot
}

function ShotFrame({ render, shot }: ShotFrameProps) {
  const label = `Shot ${shot.index} frame`
  const clip = clipOf(render, shot.index)
  if (clip) return <VideoPosterFrame fileId={clip.file_id} label={label} />
  if (render.file_id)
    return <VideoPosterFrame fileId={render.file_id} at={frameOf(shot)} label={label} />
  return shot.kind === 'title' ? <Type aria-hidden="true" /> : <Play aria-hidden="true" />
}

/** The movie is changed from what is saved: what is typed comes first. */
function UnsavedBrief() {
  const studio = useVideoStudio()
  const busy = useVideo((state) => state.busy)
  const { dirty, saved } = useBrief((brief) => ({ dirty: brief.dirty, saved: brief.saved?.id }))
  if (!dirty) return null
  return (
    <Notice>
      <strong>Save or discard your planning draft to edit this movie.</strong>
      <p>
        Brief or Storyboard changes are unsaved. The finished version and its source shots are still
        available.
      </p>
      <Toolbar>
        <Button size="small" disabled={busy} onClick={() => void saveVideo(studio)}>
          Save Brief & Storyboard
        </Button>
        {saved && (
          <Button
            size="small"
            tone="quiet"
            disabled={busy}
            onClick={() => void openVideo(studio, saved)}
          >
            Discard draft / reload
          </Button>
        )}
      </Toolbar>
    </Notice>
  )
}
