import type { VideoStudioCore } from './createVideoStudio.ts'
import { confirmDiscardEdits } from './edits.ts'

/** Shows another version of the movie, from its beginning. */
export function chooseVersion(studio: VideoStudioCore, id: number): void {
  const { shotEdit, timelineEdit } = studio.getState()
  // An edit of this version is kept, because it becomes visible again with the version.
  const isEdited = (shotEdit ?? timelineEdit)?.current.render === id
  if (!isEdited && !confirmDiscardEdits(studio)) return
  studio.set({ selected: id, shot: null, sourceClip: null, clipOnly: false, awaitedClip: null })
}

/**
 * Selects a shot and limits the player to it. An open editor still edits the shot that it was
 * opened for.
 */
export const chooseShot = (studio: VideoStudioCore, shot: number): void =>
  studio.set({ shot, sourceClip: null, clipOnly: true })
