import { confirmAction } from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import type { Edited, VideoState } from './videoState.ts'

/**
 * Returns whether the user has changed a shot, the timeline or the soundtrack of a movie without
 * submitting the changes.
 */
export const hasUnsentMovieEdits = (state: VideoState): boolean =>
  hasShotOrTimelineEdits(state) || Object.values(state.mixes).some(hasChanges)

const hasShotOrTimelineEdits = ({ shotEdit, timelineEdit }: VideoState) =>
  hasChanges(shotEdit) || hasChanges(timelineEdit)

const hasChanges = (edit: Edited<unknown> | null) =>
  edit !== null && !sameJsonContent(edit.original, edit.current)

export const DISCARD_EDITS_QUESTION = 'Discard your unsaved changes to this movie?'

/**
 * Asks for confirmation before unsent edits of a movie's shots are discarded, and closes their
 * editor. Returns false if the user wants to keep editing. Soundtrack settings are kept.
 */
export function confirmAndDiscardShotOrTimelineEdits(studio: VideoStudioCore): boolean {
  if (hasShotOrTimelineEdits(studio.getState()) && !confirmAction(DISCARD_EDITS_QUESTION))
    return false
  discardShotOrTimelineEdits(studio)
  return true
}

export const discardShotOrTimelineEdits = (studio: VideoStudioCore): void =>
  studio.setState({ shotEdit: null, stillPreview: null, timelineEdit: null })
