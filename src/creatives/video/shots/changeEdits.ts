import type { ShotEdit, TimelineDraft } from '../edits.ts'
import type { VideoStudioCore } from '../studio/createVideoStudio.ts'

const PREVIEW_PENDING_MESSAGE =
  'The still preview request is being checked. Wait for the result before changing its inputs.'

/**
 * Changes the settings of the open shot edit. The generated preview of the shot is discarded,
 * because it no longer matches them, unless `keepsPreview` is set.
 */
export function changeEditedShot(
  studio: VideoStudioCore,
  change: Partial<ShotEdit>,
  { keepsPreview = false } = {},
): void {
  const { shotEdit, stillPreview } = studio.getState()
  if (!shotEdit) return
  if (stillPreview?.pendingSince) {
    studio.showNotice(PREVIEW_PENDING_MESSAGE, 'warning')
    return
  }
  studio.setState({
    shotEdit: { ...shotEdit, current: { ...shotEdit.current, ...change } },
    stillPreview: keepsPreview ? stillPreview : null,
  })
}

export function changeTimelineEdit(studio: VideoStudioCore, change: Partial<TimelineDraft>): void {
  const { timelineEdit } = studio.getState()
  if (timelineEdit)
    studio.setState({
      timelineEdit: { ...timelineEdit, current: { ...timelineEdit.current, ...change } },
    })
}
