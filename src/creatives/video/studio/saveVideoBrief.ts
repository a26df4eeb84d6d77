import { isValidVideoLength } from '../project.ts'
import { getMaxVideoSeconds } from '../options.ts'
import { SHORT_DURATION_MS, type VideoStudioCore } from './createVideoStudio.ts'
import type { SavedVideo } from './videoState.ts'

/**
 * Saves the video brief. If another action is running, the brief is saved after that action, unless
 * the user has opened another brief in the meantime. Returns false if saving has failed.
 */
export function queueVideoBriefSave(studio: VideoStudioCore): Promise<boolean> {
  const isSameBrief = studio.brief.createSameItemCheck()
  return studio.saveQueue.enqueue(async () => {
    if (!isSameBrief() || !studio.brief.store.getState().dirty) return true
    const saved = await studio.runExclusive(() => saveVideoBrief(studio))
    return saved !== undefined
  })
}

/** Saves the draft of the video brief and shows a toast. Call this within `runExclusive`. */
export async function saveVideoBrief(studio: VideoStudioCore): Promise<SavedVideo> {
  const { draft } = studio.brief.store.getState()
  const maxSeconds = getMaxVideoSeconds(studio.getState().options)
  if (draft && !isValidVideoLength(draft.duration, maxSeconds))
    throw new Error(`Choose a video duration from 4 to ${maxSeconds} whole seconds.`)
  const saved = await studio.brief.save()
  studio.showNotice('Brief and Storyboard saved together.', 'success', SHORT_DURATION_MS)
  return saved
}

/** Saves the video brief if it has unsaved changes. Call this within `runExclusive`. */
export async function saveBriefIfChanged(studio: VideoStudioCore): Promise<SavedVideo> {
  const { saved, dirty } = studio.brief.store.getState()
  return saved && !dirty ? saved : saveVideoBrief(studio)
}
