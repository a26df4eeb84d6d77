import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { setApprovedRecording } from '../projectRecording.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import { saveVideoBrief } from './saveVideoBrief.ts'

/**
 * Makes the video brief use an approved recording of its script, and saves the brief. Call this
 * within `runExclusive`.
 */
export async function attachApprovedRecording(
  studio: VideoStudioCore,
  recording: { id: number | string; suggested_seconds: number },
): Promise<void> {
  if (!studio.brief.store.getState().draft)
    throw new Error('Reopen this video before approving audio.')
  studio.changeDraft((project) => setApprovedRecording(project, recording))
  try {
    await saveVideoBrief(studio)
  } catch (failure) {
    throw new Error(`${getErrorMessage(failure)} ${UNLINKED}`, { cause: failure })
  }
}

const UNLINKED =
  'The recording is approved, but its link to the brief was not saved. Click Save approved audio to retry; no new audio or video will be generated.'
