import { TextAreaField, TextField } from '../../../kit/ui/index.ts'
import { useProject, useVideo, useVideoStudio } from '../useVideo.ts'

/** What the video is about. */
export function BriefTab() {
  const studio = useVideoStudio()
  const resting = useVideo((state) => state.resting)
  const { title, brief } = useProject((project) => ({ title: project.title, brief: project.brief }))
  return (
    <div className="qv-video-brief" data-panel-section="Video brief">
      <TextField
        label="Video title"
        field="video_title"
        maxLength={190}
        disabled={resting}
        value={title}
        onChange={(value) => studio.change({ title: value })}
      />
      <TextAreaField
        label="Creative direction"
        field="video_brief"
        rows={9}
        maxLength={4000}
        disabled={resting}
        placeholder="What should happen in your video? A few sentences are enough to begin."
        value={brief}
        onChange={(value) => studio.change({ brief: value })}
      />
    </div>
  )
}
