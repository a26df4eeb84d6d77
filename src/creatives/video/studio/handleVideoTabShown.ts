import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { readVideoOptions } from '../options.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { hasUnsentMovieEdits } from './edits.ts'
import { refreshVideoBrief } from './refreshBriefAndRenders.ts'

/**
 * If the user was away for longer than this, in milliseconds, the Video tab shows its start page
 * instead of the last brief.
 */
const AWAY_MS = 30 * 60_000

/**
 * Called each time the Video tab becomes visible. Loads changes to the brief, and returns to the
 * start page if the user was away for a long time.
 */
export function handleVideoTabShown(studio: VideoStudioCore, now = Date.now()): void {
  const { storage, scope, brief } = studio
  const key = `qv_video_last_active_${scope}`
  const lastActive = Number(storage.read(key)) || 0
  storage.write(key, String(now))
  const hasUnsavedWork = brief.store.getState().dirty || hasUnsentMovieEdits(studio.getState())
  if (now - lastActive > AWAY_MS && !hasUnsavedWork)
    studio.setState({ view: 'home', section: 'Brief' })
  void loadVideoOptions(studio)
  // Load changes that were made to the brief while another tab was displayed. If this fails, they
  // are merged when the brief is saved.
  refreshVideoBrief(studio).catch(() => {})
}

/**
 * Loads the video features and limits that are available to the account. Called each time the Video
 * tab is shown, because they may have changed.
 */
export async function loadVideoOptions(studio: VideoStudioCore): Promise<void> {
  try {
    const options = await studio.request('videos/options', null, { read: readVideoOptions })
    studio.setState({ options, optionsError: null })
  } catch (failure) {
    studio.setState({ optionsError: getErrorMessage(failure) })
  }
}
