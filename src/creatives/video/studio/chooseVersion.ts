import type { VideoStudioCore } from './createVideoStudio.ts'
import { confirmLeaveEdits } from './edits.ts'

/** Another version comes into view, from its beginning. */
export function chooseVersion(studio: VideoStudioCore, id: number): void {
  const { shotEdit, timelineEdit } = studio.getState()
  // What is typed about this version is seen again with it.
  const isEdited = (shotEdit ?? timelineEdit)?.current.render === id
  if (!isEdited && !confirmLeaveEdits(studio)) return
  studio.set({ selected: id, shot: null, sourceClip: null, clipOnly: false, awaitedClip: null })
}

/** Another shot, and nothing but it. An editor that is open stays with its own. */
export const chooseShot = (studio: VideoStudioCore, shot: number): void =>
  studio.set({ shot, sourceClip: null, clipOnly: true })
