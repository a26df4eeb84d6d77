import { confirmAction } from '../../../kit/ui/index.ts'
import { sameJsonContent } from '../../document/sameJsonContent.ts'
import type { VideoState, VideoStudioCore } from './createVideoStudio.ts'

/** Something is typed into the editors of a shot, or arranged for the soundtrack. */
export function hasEdits({ shotEdit, timelineEdit, mixed }: VideoState): boolean {
  const isChanged = [shotEdit, timelineEdit].some(
    (edit) => edit && !sameJsonContent(edit.began, edit.now),
  )
  return isChanged || mixed
}

export const isEditing = (studio: VideoStudioCore): boolean => hasEdits(studio.getState())

export const LEAVING_EDITS = 'Discard the changes to this movie that you haven’t sent?'

/** Asks before another version, shot or editor takes the place of what is typed, and closes it. */
export function mayLeaveEdits(studio: VideoStudioCore): boolean {
  if (isEditing(studio) && !confirmAction(LEAVING_EDITS)) return false
  closeEdits(studio)
  return true
}

export function closeEdits(studio: VideoStudioCore): void {
  const { shotEdit, timelineEdit, mixed } = studio.getState()
  if (shotEdit || timelineEdit || mixed)
    studio.set({ shotEdit: null, timelineEdit: null, mixed: false })
}
