import { alertUser } from '../../../kit/page/browserDialogs.ts'
import { isQuotaExceededError, RequestError } from '../../../lib/http.ts'
import { getResponseErrorText } from '../../../lib/errorResponses.ts'
import { flag, object, text } from '../../../lib/read.ts'
import { createUuid } from '../../../lib/ids.ts'
import type { SendInput } from '../../engine/contract.ts'
import { sendRequest } from '../../engine/service.ts'
import type { VoiceCore } from './core.ts'
import { discardVoiceRecording, retryTranscription, type Recording } from './recording.ts'

const MIN_BYTES = 1000
const TIMEOUT_MS = 60_000
/**
 * Texts that the service returns if a recording only contains a breath or a click. They aren't
 * sent.
 */
const IGNORED_TEXTS = ['.', '-', '–', '—', '!', '?', ',', ';', ':', 'I']

/** Transcribes a recording and sends the text as the user's message. */
export async function transcribeAndSend(
  voice: VoiceCore,
  recording: Recording,
  sound: Blob,
): Promise<void> {
  if (sound.size < MIN_BYTES) {
    console.info('[TRANSCRIBE] Audio blob too small, skipping', sound.size)
    return discardRecordingAndResetStatus(voice, recording)
  }
  const turnId = createUuid()
  // Keep the value when retrying: the text belongs to the conversation that was open at first.
  recording.conversationVisit ??= voice.getChat().getState().visitCount
  try {
    const [reply, emotion] = await Promise.all([
      transcribeRecording(voice, recording, sound, turnId),
      recording.emotion.finalize(),
    ])
    if (recording.isDiscarded) return
    const text = reply.success ? reply.text.trim() : ''
    if (!text) {
      console.warn('[TRANSCRIBE] Empty or failed result')
      discardRecordingAndResetStatus(voice, recording)
      return alertUser('Transcription returned empty — please try speaking a bit longer or louder.')
    }
    if (IGNORED_TEXTS.includes(text)) {
      console.info('[TRANSCRIBE] Filtered short/garbage transcription:', text)
      return discardRecordingAndResetStatus(voice, recording)
    }
    if (emotion)
      console.info('[VocalEmotion] Captured', {
        dim_count: Object.keys(emotion.prosody).length,
        burst_count: emotion.bursts.length,
        duration_ms: emotion.duration_ms,
      })
    if (voice.getChat().getState().visitCount === recording.conversationVisit)
      return await submitSpokenText(voice, recording, text, { turnId, emotion })
    // The user has opened another conversation, so put the text into the composer instead of
    // sending it.
    discardRecordingAndResetStatus(voice, recording)
    restoreUnsentText(voice, text)
  } catch (error) {
    if (!recording.isDiscarded) handleTranscriptionError(voice, recording, sound, error)
  }
}

function transcribeRecording(voice: VoiceCore, { signal }: Recording, sound: Blob, turnId: string) {
  const { threadId } = voice.getChat().getState()
  const form = new FormData()
  form.append('audio', sound, recordingFileName(sound.type))
  form.append('voice_turn_id', turnId)
  if (threadId !== null) form.append('thread_id', String(threadId))
  return sendRequest('/api/transcribe', {
    method: 'POST',
    read: object({ success: flag, text }),
    form,
    signal,
    timeoutMs: TIMEOUT_MS,
  })
}

/**
 * Sends the text through the composer, which adds its attached files. If the composer is busy or
 * not displayed, the text is sent alone.
 */
async function submitSpokenText(
  voice: VoiceCore,
  recording: Recording,
  text: string,
  spoken: NonNullable<SendInput['spoken']>,
): Promise<void> {
  recording.isSubmitted = true
  const composerResult = voice.composer?.submit(text, spoken)
  const result = await (composerResult ?? voice.getChat().send({ text, spoken }).accepted)
  const isAccepted = result === true
  // If the message was sent, the voice status already belongs to its answer, so don't reset it.
  if (isAccepted) return discardRecordingIfCurrent(voice, recording)
  discardRecordingAndResetStatus(voice, recording)
  // The composer restores rejected text itself.
  if (!composerResult) restoreUnsentText(voice, text)
}

function restoreUnsentText(voice: VoiceCore, text: string): void {
  if (voice.composer) voice.composer.restoreUnsentText(text)
  else voice.getChat().prefillUserInput({ text })
}

/** Ends a recording whose message isn't sent. */
function discardRecordingAndResetStatus(voice: VoiceCore, recording: Recording): void {
  if (voice.recording === recording && isTranscribing(voice)) voice.status.reset()
  discardRecordingIfCurrent(voice, recording)
}

/**
 * Whether the voice status belongs to a transcription. If it already belongs to an answer in
 * another conversation, it must not be changed.
 */
const isTranscribing = ({ status }: VoiceCore) => status.phase === 'transcribing'

function discardRecordingIfCurrent(voice: VoiceCore, recording: Recording): void {
  if (voice.recording === recording) discardVoiceRecording(voice)
}

/** Displays the error on the waiting screen if it's visible, otherwise in an alert. */
function handleTranscriptionError(
  voice: VoiceCore,
  recording: Recording,
  sound: Blob,
  error: unknown,
): void {
  if (isHttpError(error)) console.error('[TRANSCRIBE] Server error', error.status)
  else console.error('[TRANSCRIBE] Network/fetch error:', error)
  const errorText = getTranscriptionErrorText(error)
  const isWaitingScreenVisible = isTranscribing(voice)
  if (isWaitingScreenVisible)
    voice.status.fail(isTimeout(error) ? 'Transcription timed out. Please try again.' : errorText)
  discardRecordingIfCurrent(voice, recording)
  voice.setState({ retryTranscription: () => retryTranscription(voice, recording, sound) })
  if (!isWaitingScreenVisible) alertUser(errorText)
}

function getTranscriptionErrorText(error: unknown): string {
  const quotaText = isQuotaExceededError(error) && getResponseErrorText(error.body)
  if (quotaText) return quotaText
  return isHttpError(error)
    ? 'Your message could not be transcribed. Please try again.'
    : 'Transcription could not complete. Check your connection and try again.'
}

const isHttpError = (error: unknown): error is RequestError =>
  error instanceof RequestError && error.kind === 'http'

/** Whether the service didn't respond in time, or has reported a timeout itself. */
const isTimeout = (error: unknown): boolean =>
  error instanceof RequestError &&
  (error.kind === 'http' ? [408, 504].includes(error.status) : error.kind === 'timeout')

const FILE_NAMES: Record<string, string> = {
  'audio/mp4': 'recording.m4a',
  'video/mp4': 'recording.m4a',
  'audio/x-m4a': 'recording.m4a',
  'audio/ogg': 'recording.ogg',
  'audio/wav': 'recording.wav',
  'audio/x-wav': 'recording.wav',
}

/** Returns the file name for a recording. The service detects the audio format by its extension. */
export const recordingFileName = (type: string): string =>
  FILE_NAMES[type.split(';')[0]!.trim().toLowerCase()] ?? 'recording.webm'
