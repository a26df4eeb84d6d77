import { path } from '../../../lib/urls.ts'
import { type VideoProject } from '../project.ts'
import { removeRecording } from '../projectRecording.ts'
import { readSpeechTake, type SpeechTake, type SpeechWork } from '../speech.ts'
import { attachApprovedRecording } from './attachApprovedRecording.ts'
import { saveBriefAndGetConversationId } from './conversation.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'

const getSpeechRequestName = (videoId: number) => `speech ${videoId}`

/**
 * Returns a key that contains everything that affects how a recording of the script sounds: the
 * script, the voice and the uploaded recording. If the key changes, the recording no longer
 * matches.
 */
const getSpeechSettingsKey = (
  { script, production }: VideoProject,
  { from, file }: SpeechWork,
): string => JSON.stringify([script.trim(), production.voice_persona, from, file])

const getCurrentSpeechSettingsKey = (studio: VideoStudioCore): string => {
  const { draft } = studio.brief.store.getState()
  return draft ? getSpeechSettingsKey(draft, studio.getState().speech) : ''
}

const SCRIPT_CHANGED =
  'The script changed. Create and listen to a new audio preview before approving it.'

/**
 * Changes the script, the voice or the uploaded recording of a video. Discards the audio that was
 * created from the previous ones, because it no longer matches.
 */
export function changeSpeechAndDiscardRecording(
  studio: VideoStudioCore,
  speechChanges: Partial<SpeechWork>,
  projectChanges: Partial<VideoProject> | ((project: VideoProject) => VideoProject) = {},
): void {
  const { speech } = studio.getState()
  studio.set({ speech: { ...speech, take: null, hasListened: false, ...speechChanges } })
  studio.changeDraft((before) =>
    removeRecording(
      typeof projectChanges === 'function'
        ? projectChanges(before)
        : { ...before, ...projectChanges },
    ),
  )
}

/**
 * Generates a recording of the video's script for the user to review. Each new recording costs
 * money, so a retry uses the same request ID until the script, the voice or the uploaded recording
 * changes.
 */
export const createSpeechPreview = (studio: VideoStudioCore): Promise<unknown> =>
  studio.runExclusive(
    async (isSameBrief) => {
      const { saved, threadId } = await saveBriefAndGetConversationId(studio)
      const speechAtStart = studio.getState().speech
      const { from, file } = speechAtStart
      const { script, production } = saved.data
      const request = {
        workspace_id: saved.id,
        thread_id: threadId,
        file_id: from === 'recording' ? file : null,
        persona: production.voice_persona,
      }
      const take = await studio.requestIds.send(
        getSpeechRequestName(saved.id),
        { ...request, script },
        (client_request_id) =>
          studio.request(
            'videos/speech',
            { ...request, expected_revision: saved.revision, client_request_id },
            { takesLong: true, read: readSpeechTake },
          ),
        ({ file_id }) => ({ file: file_id }),
      )
      if (!isSameBrief()) return
      if (getCurrentSpeechSettingsKey(studio) !== getSpeechSettingsKey(saved.data, speechAtStart)) {
        studio.showNotice(
          'You changed the script or voice while this audio was being created. Create a new preview to hear your changes. The first one is in My Files.',
          'warning',
        )
        return
      }
      const { speech } = studio.getState()
      studio.set({ speech: { ...speech, take, hasListened: false, script: script.trim() } })
      if (take.message) studio.showNotice(take.message)
    },
    (message) =>
      `${message} Check this recording again before requesting a new take; retry uses the same request.`,
  )

/**
 * Approves the recording of the script and saves it with the video brief. If the recording is
 * already approved, only the brief is saved.
 */
export const approveSpeech = (studio: VideoStudioCore, take: SpeechTake): Promise<unknown> =>
  studio.runExclusive(async (isSameBrief) => {
    const { script, hasListened } = studio.getState().speech
    if (!hasListened && take.status !== 'approved') return
    const currentScript = studio.brief.store.getState().draft?.script.trim()
    if (script !== null && script !== currentScript) throw new Error(SCRIPT_CHANGED)
    const initialSpeechKey = getCurrentSpeechSettingsKey(studio)
    await saveBriefAndGetConversationId(studio)
    const approved =
      take.status === 'approved'
        ? take
        : await studio.request(path`videos/speech/${take.id}/approve`, {}, { read: readSpeechTake })
    if (!isSameBrief()) return
    if (getCurrentSpeechSettingsKey(studio) !== initialSpeechKey) throw new Error(SCRIPT_CHANGED)
    studio.set({ speech: { ...studio.getState().speech, take: approved } })
    await attachApprovedRecording(studio, approved)
    studio.showNotice(
      `Audio approved and saved (${approved.seconds.toFixed(1)} seconds). Video length set to ${approved.suggested_seconds}s. You can now review and generate the video.`,
      'success',
    )
  })

/** Discards the recording of the script, so that the next click requests a new one. */
export function discardScriptRecording(studio: VideoStudioCore): void {
  const { saved } = studio.brief.store.getState()
  if (saved) studio.requestIds.release(getSpeechRequestName(saved.id))
  studio.set({ speech: { ...studio.getState().speech, take: null, hasListened: false } })
  studio.showNotice('Check My Files for a completed take before preparing another.')
}
