import { messageOf } from '../../../lib/messageOf.ts'
import { readVideoOptions } from '../options.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { isEditing } from './edits.ts'
import { refreshBrief } from './refreshVideo.ts'

/** After so long somebody begins anew, and finds the dashboard. */
const AWAY_MS = 30 * 60_000

/** Each time the tab comes into view. */
export function activate(studio: VideoStudioCore, now = Date.now()): void {
  const { storage, scope, brief } = studio
  const key = `qv_video_last_active_${scope}`
  const last = Number(storage.read(key)) || 0
  storage.write(key, String(now))
  if (now - last > AWAY_MS && !brief.store.getState().dirty && !isEditing(studio))
    studio.set({ view: 'dash', section: 'Brief' })
  void loadOptions(studio)
  // No news is heard while another tab is shown. What can't be read now comes with the next save.
  refreshBrief(studio).catch(() => {})
}

/** What the service offers may have changed since. */
export async function loadOptions(studio: VideoStudioCore): Promise<void> {
  try {
    const options = await studio.request('videos/options', null, { read: readVideoOptions })
    studio.set({ options, optionsError: null })
  } catch (failure) {
    studio.set({ optionsError: messageOf(failure) })
  }
}

/** Takes up the brief that the page was left with. */
export function recoverDraft(studio: VideoStudioCore): void {
  if (studio.brief.recover())
    studio.tell('Recovered your video draft. Save or discard it before rendering.')
}
