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
  const { shot, change } = useVideo(({ shotEdit, timelineEdit }) => {
    const edit = shotEdit?.current.render === render.id ? shotEdit.current : null
    const draft = timelineEdit?.current.render === render.id ? timelineEdit.current : null
    return { shot: edit?.shot ?? null, change: draft && `${draft.action} ${draft.shot}` }
  })
  if (shot !== null) return <ShotEditor key={`${render.id} ${shot}`} render={render} shot={shot} />
  return change && <TimelineEditor key={`${render.id} ${change}`} render={render} />
}
