import { path } from '../../../lib/urls.ts'
import type { VideoProject } from '../project.ts'
import { removeApprovedRecording } from '../editProject.ts'
import { readSpeechTake, type SpeechTake, type SpeechPreparation } from '../speech.ts'
import { attachApprovedRecording } from './attachApprovedRecording.ts'
import { saveBriefAndGetConversationId } from './conversation.ts'
import type { VideoStudioCore } from './createVideoStudio.ts'
import type { SavedVideo } from './videoState.ts'

// The steps of a recording, which the service calls a "speech take":
// 1. The user creates it from the script or from an audio file: `createSpeechPreview`.
// 2. They listen to it and confirm this: `hasListened`.
// 3. They approve it, so that the video uses it: `approveSpeech`.
// Changing the script, the voice or the audio file discards the recording.

/** Creates a recording of the video's script for the user to review. */
export const createSpeechPreview = (studio: VideoStudioCore): Promise<unknown> =>
  studio.runExclusive(
    async (isSameBrief) => {
      const { saved, threadId } = await saveBriefAndGetConversationId(studio)
      const inputsAtStart = getRecordingInputs(saved.data, studio.getState().speech)
      const recording = await requestRecording(studio, saved, threadId)
      if (!isSameBrief()) return
      if (haveInputsChangedSince(studio, inputsAtStart)) {
        studio.showNotice(
          'You changed the script or voice while this audio was being created. Create a new preview to hear your changes. The first one is in My Files.',
          'warning',
        )
        return
      }
      const recordedScript = saved.data.script.trim()
      changeSpeech(studio, { recording, hasListened: false, recordedScript })
      if (recording.message) studio.showNotice(recording.message)
    },
    (message) =>
      `${message} Check this recording again before requesting a new take; retry uses the same request.`,
  )

/**
 * Requests a recording from the service. Each new one costs money, so a retry uses the same request
 * ID until the script, the voice or the uploaded audio file changes.
 */
function requestRecording(
  studio: VideoStudioCore,
  { id, revision, data }: SavedVideo,
  threadId: number,
): Promise<SpeechTake> {
  const { source, audioFileId } = studio.getState().speech
  const body = {
    workspace_id: id,
    thread_id: threadId,
    file_id: source === 'file' ? audioFileId : null,
    persona: data.production.voice_persona,
  }
  // The service reads the script from the saved brief, so `body` doesn't contain it.
  const contentForRequestId = { ...body, script: data.script }
  const sendRequest = (client_request_id: string) =>
    studio.request(
      'videos/speech',
      { ...body, expected_revision: revision, client_request_id },
      { takesLong: true, read: readSpeechTake },
    )
  // If the user deletes this file, the next request creates a new one.
  const getCreatedFile = ({ file_id }: SpeechTake) => ({ file: file_id })
  return studio.requestIds.send(
    getRecordingRequestName(id),
    contentForRequestId,
    sendRequest,
    getCreatedFile,
  )
}

/**
 * Approves the recording of the script and saves it with the video brief. If the recording is
 * already approved, only the brief is saved.
 */
export const approveSpeech = (studio: VideoStudioCore, recording: SpeechTake): Promise<unknown> =>
  studio.runExclusive(async (isSameBrief) => {
    const isApproved = recording.status === 'approved'
    if (!isApproved && !studio.getState().speech.hasListened) return
    if (hasScriptChangedSinceRecording(studio)) throw new Error(SCRIPT_CHANGED)
    const inputsAtStart = getCurrentRecordingInputs(studio)
    await saveBriefAndGetConversationId(studio)
    const approvedRecording = isApproved
      ? recording
      : await studio.request(
          path`videos/speech/${recording.id}/approve`,
          {},
          { read: readSpeechTake },
        )
    if (!isSameBrief()) return
    // The user may have changed the script or voice during these requests.
    if (haveInputsChangedSince(studio, inputsAtStart)) throw new Error(SCRIPT_CHANGED)
    changeSpeech(studio, { recording: approvedRecording })
    await attachApprovedRecording(studio, approvedRecording)
    studio.showNotice(
      `Audio approved and saved (${approvedRecording.seconds.toFixed(1)} seconds). Video length set to ${approvedRecording.suggested_seconds}s. You can now review and generate the video.`,
      'success',
    )
  })

const SCRIPT_CHANGED =
  'The script changed. Create and listen to a new audio preview before approving it.'

/**
 * Returns whether the script has changed since the recording was created. Changes in this app
 * discard the recording, but the assistant can change the script, too.
 */
function hasScriptChangedSinceRecording(studio: VideoStudioCore): boolean {
  const { recordedScript } = studio.getState().speech
  const currentScript = studio.brief.store.getState().draft?.script.trim()
  return recordedScript !== null && recordedScript !== currentScript
}

/**
 * Selects whether the recording is created from the script or from an uploaded audio file. Discards
 * the previous recording.
 */
export function changeRecordingSource(
  studio: VideoStudioCore,
  changes: Partial<Pick<SpeechPreparation, 'source' | 'audioFileId'>>,
): void {
  changeSpeech(studio, { ...NO_RECORDING, ...changes })
  studio.changeDraft(removeApprovedRecording)
}

/** Changes the script or the voice. Discards the recording, because it no longer matches. */
export function changeScriptOrVoice(
  studio: VideoStudioCore,
  change: (project: VideoProject) => VideoProject,
): void {
  changeSpeech(studio, NO_RECORDING)
  studio.changeDraft((project) => removeApprovedRecording(change(project)))
}

/** Discards the recording of the script, so that the next click requests a new one. */
export function discardRecording(studio: VideoStudioCore): void {
  const { saved } = studio.brief.store.getState()
  if (saved) studio.requestIds.release(getRecordingRequestName(saved.id))
  changeSpeech(studio, NO_RECORDING)
  studio.showNotice('Check My Files for a completed take before preparing another.')
}

/** Changes to the state that remove the recording. */
const NO_RECORDING = { recording: null, hasListened: false }

const changeSpeech = (studio: VideoStudioCore, changes: Partial<SpeechPreparation>): void =>
  studio.setState({ speech: { ...studio.getState().speech, ...changes } })

const getRecordingRequestName = (videoId: number) => `speech ${videoId}`

const haveInputsChangedSince = (studio: VideoStudioCore, earlierInputs: string): boolean =>
  getCurrentRecordingInputs(studio) !== earlierInputs

function getCurrentRecordingInputs(studio: VideoStudioCore): string {
  const { draft } = studio.brief.store.getState()
  return draft ? getRecordingInputs(draft, studio.getState().speech) : ''
}

/**
 * Returns everything that affects how a recording of the script sounds, as JSON. If this changes,
 * the recording no longer matches.
 */
const getRecordingInputs = (
  { script, production }: VideoProject,
  { source, audioFileId }: SpeechPreparation,
): string => JSON.stringify([script.trim(), production.voice_persona, source, audioFileId])
