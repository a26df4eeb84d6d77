import { confirmAction } from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import type { Edited, VideoState } from './videoState.ts'

const hasChanges = (edit: Edited<unknown> | null) =>
  edit !== null && !sameJsonContent(edit.original, edit.current)

const hasShotOrTimelineEdits = ({ shotEdit, timelineEdit }: VideoState) =>
  hasChanges(shotEdit) || hasChanges(timelineEdit)

/**
 * Returns whether the user has changed a shot, the timeline or the soundtrack of a movie without
 * submitting the changes.
 */
export const hasUnsentMovieEditsInState = (state: VideoState): boolean =>
  hasShotOrTimelineEdits(state) || Object.values(state.mixes).some(hasChanges)

export const hasUnsentMovieEdits = (studio: VideoStudioCore): boolean =>
  hasUnsentMovieEditsInState(studio.getState())

export const LEAVING_EDITS = 'Discard your unsaved changes to this movie?'

/**
 * Asks for confirmation before unsent edits of a movie's shots are discarded, and closes their
 * editor. Returns false if the user wants to keep editing. Soundtrack settings are kept.
 */
export function confirmAndDiscardShotEdits(studio: VideoStudioCore): boolean {
  if (hasShotOrTimelineEdits(studio.getState()) && !confirmAction(LEAVING_EDITS)) return false
  discardShotEdits(studio)
  return true
}

export const discardShotEdits = (studio: VideoStudioCore): void =>
  studio.set({ shotEdit: null, still: null, timelineEdit: null })
