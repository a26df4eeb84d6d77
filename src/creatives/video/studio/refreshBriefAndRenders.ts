import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import { reloadRendersSilently } from './loadRendersIntoStudio.ts'

/**
 * Loads changes that the assistant or another window has made to the open video. Returns false if
 * the panel has to try again later, because it can't display new data now or an action is running.
 */
export async function refreshBriefAndRenders(
  studio: VideoStudioCore,
  canDisplayNewData: () => boolean,
): Promise<boolean> {
  const hasSavedVideo = studio.brief.store.getState().saved !== null
  if (!hasSavedVideo) return true
  if (!canDisplayNewData() || studio.getState().busy) return false
  const isSameBrief = studio.brief.createSameItemCheck()
  await refreshVideoBrief(studio)
  if (isSameBrief()) await reloadRendersSilently(studio)
  return true
}

/**
 * Loads changes to the open video brief, but not the versions of the video. Unsaved changes are
 * kept.
 */
export async function refreshVideoBrief(studio: VideoStudioCore): Promise<void> {
  const { saved } = studio.brief.store.getState()
  if (!saved) return
  const isSameBrief = studio.brief.createSameItemCheck()
  await studio.brief.refresh()
  const now = studio.brief.store.getState().saved
  if (isSameBrief() && now && now.revision > saved.revision && !studio.getState().busy)
    studio.showNotice('Updated from the saved video brief.', 'success', SHORT_DURATION_MS)
}
