import type { VideoRender } from '../renderRecords.ts'
import { useVideo } from '../useVideo.ts'
import { ShotEditor } from './ShotEditor.tsx'
import { TimelineEditor } from './TimelineEditor.tsx'
import './shots.css'

interface ShotEditorsProps {
  render: VideoRender
}

/**
 * Shows the shot editor or the timeline editor, if one of them is open for this version of the
 * video.
 */
export function ActiveShotOrTimelineEditor({ render }: ShotEditorsProps) {
  const editedShot = useVideo(({ shotEdit }) =>
    shotEdit?.current.renderId === render.id ? shotEdit.current.shot : null,
  )
  /** Null if the timeline isn't being edited. */
  const timelineEditKey = useVideo(({ timelineEdit }) => {
    const edit = timelineEdit?.current
    return edit?.renderId === render.id ? `${render.id} ${edit.action} ${edit.shot}` : null
  })
  if (editedShot !== null)
    return <ShotEditor key={`${render.id} ${editedShot}`} render={render} shot={editedShot} />
  return timelineEditKey && <TimelineEditor key={timelineEditKey} render={render} />
}
