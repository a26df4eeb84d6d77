import { BRIEFLY, type VideoStudioCore } from './createVideoStudio.ts'
import { refreshRenders } from './loadRenders.ts'

/** Takes over what the assistant or another window has made of the open brief; false when that has to wait. */
export async function refreshVideo(
  studio: VideoStudioCore,
  isStillValid: () => boolean,
): Promise<boolean> {
  const { saved } = studio.brief.store.getState()
  if (!saved) return true
  if (!isStillValid() || studio.getState().busy) return false
  const isSame = studio.brief.follow()
  await studio.brief.refresh()
  if (!isSame()) return true
  const now = studio.brief.store.getState().saved
  if (now && now.revision > saved.revision && !studio.getState().busy)
    studio.tell('Updated from the saved video brief.', 'success', BRIEFLY)
  await refreshRenders(studio)
  return true
}
