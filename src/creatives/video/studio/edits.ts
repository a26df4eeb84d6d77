import { confirmAction } from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import type { Edited, VideoState, VideoStudioCore } from './createVideoStudio.ts'

const isChanged = (edit: Edited<unknown> | null) =>
  edit !== null && !sameJsonContent(edit.original, edit.current)

const isTyped = ({ shotEdit, timelineEdit }: VideoState) =>
  isChanged(shotEdit) || isChanged(timelineEdit)

/** Something is typed into the editors of a shot, or arranged for a soundtrack. */
export const hasEdits = (state: VideoState): boolean =>
  isTyped(state) || Object.values(state.mixes).some(isChanged)

export const isEditing = (studio: VideoStudioCore): boolean => hasEdits(studio.getState())

export const LEAVING_EDITS = 'Discard your unsent changes to this movie?'

/**
 * Asks before another version, shot or editor takes the place of what is typed, and closes it. What is
 * arranged for a soundtrack waits with its version.
 */
export function confirmLeaveEdits(studio: VideoStudioCore): boolean {
  if (isTyped(studio.getState()) && !confirmAction(LEAVING_EDITS)) return false
  closeEdits(studio)
  return true
}

export const closeEdits = (studio: VideoStudioCore): void =>
  studio.set({ shotEdit: null, still: null, timelineEdit: null })
