import { alertUser } from '../../../kit/page/browserDialogs.ts'
import type { Microphone, Recorder } from './contract.ts'
import type { VoiceCore } from './core.ts'
import { VocalEmotionCapture } from './emotion/capture.ts'
import { stopSpeech } from './speech.ts'
import { transcribeAndSend } from './transcription.ts'

/**
 * A spoken message, from opening the microphone until the text is sent. After `discard()`, late
 * results are ignored and nothing is sent.
 */
export class Recording {
  /** Whether the transcribed text is being submitted to the conversation. */
  isSubmitted = false
  /**
   * Value of `ChatState.visitCount` when the recording was finished. If the user has opened another
   * conversation since, the text isn't sent.
   */
  conversationVisit: number | null = null
  microphone: Microphone | null = null
  recorder: Recorder | null = null
  readonly slices: Blob[] = []
  readonly #controller = new AbortController()

  constructor(readonly emotion = new VocalEmotionCapture()) {}

  get signal(): AbortSignal {
    return this.#controller.signal
  }

  get isDiscarded(): boolean {
    return this.signal.aborted
  }

  discard(): void {
    this.#controller.abort()
    this.microphone?.close()
    this.emotion.abort()
  }
}

/**
 * Opens the microphone and starts recording. Has no effect if it's already opening or recording.
 */
export async function startVoiceRecording(voice: VoiceCore): Promise<void> {
  const { input } = voice.getState()
  if (input === 'opening' || input === 'recording') return
  abortTranscription(voice)
  stopSpeech(voice)
  const recording = new Recording()
  voice.recording = recording
  voice.setState({ input: 'opening' })
  try {
    await openMicrophoneAndRecord(voice, recording)
  } catch (error) {
    if (recording.isDiscarded) return
    discardVoiceRecording(voice)
    console.error('[VOICE] Recording could not start', getErrorName(error))
    alertUser(isPermissionError(error) ? voice.device.getMicrophoneHelp() : NOT_STARTED)
  }
}

async function openMicrophoneAndRecord(voice: VoiceCore, recording: Recording): Promise<void> {
  if (await voice.device.isMicrophoneDenied()) {
    if (recording.isDiscarded) return
    discardVoiceRecording(voice)
    return alertUser(voice.device.getMicrophoneHelp())
  }
  if (recording.isDiscarded) return
  void recording.emotion.start()
  const microphone = await voice.device.openMicrophone()
  recording.microphone = microphone
  if (recording.isDiscarded) return microphone.close()
  const handleRecordingInterruption = () => {
    if (recording.isDiscarded) return
    cancelVoiceTurn(voice)
    alertUser('The recording was interrupted. Please try again, or type your message.')
  }
  recording.recorder = microphone.record({
    onSlice(slice) {
      recording.slices.push(slice)
      recording.emotion.pushChunk(slice)
    },
    onError: handleRecordingInterruption,
    onStop(type) {
      microphone.close()
      if (recording.isDiscarded) return
      // The recording stopped without a click on "Finish & Send", for example because the
      // microphone was unplugged. Don't send it.
      if (voice.getState().input !== 'transcribing') return handleRecordingInterruption()
      const audio = new Blob(recording.slices, {
        type: type || recording.slices[0]?.type || 'audio/webm',
      })
      void transcribeAndSend(voice, recording, audio)
    },
  })
  voice.setState({ input: 'recording' })
}

/**
 * Called by "Finish & Send". Stops the recorder, which delivers its last slice. Then the
 * transcription starts.
 */
export function finishVoiceRecording(voice: VoiceCore): void {
  if (voice.getState().input !== 'recording') return
  showTranscribingAndUnlockAudio(voice)
  voice.recording?.recorder?.stop()
}

function showTranscribingAndUnlockAudio(voice: VoiceCore): void {
  voice.setState({ input: 'transcribing' })
  if (!voice.getState().isOn) return
  voice.status.begin('transcribing', voice.getModel())
  voice.device.unlockAudio()
}

/** Transcribes a recording again after a failure, so that the user doesn't have to repeat it. */
export function retryTranscription(
  voice: VoiceCore,
  { emotion, conversationVisit }: Recording,
  audio: Blob,
): void {
  stopSpeech(voice)
  const recording = new Recording(emotion)
  recording.conversationVisit = conversationVisit
  voice.recording = recording
  showTranscribingAndUnlockAudio(voice)
  void transcribeAndSend(voice, recording, audio)
}

/**
 * Discards the recording. If its text was already submitted, but not accepted yet, the text is
 * moved to the composer.
 */
export function cancelVoiceTurn(voice: VoiceCore): void {
  const isSubmitted = voice.recording?.isSubmitted
  discardVoiceRecording(voice)
  stopSpeech(voice)
  if (isSubmitted) voice.getChat().stop()
}

/** Discards a recording that is being transcribed, but not one that is still being recorded. */
export function abortTranscription(voice: VoiceCore): void {
  if (voice.getState().input === 'transcribing') discardVoiceRecording(voice)
}

export function discardVoiceRecording(voice: VoiceCore): void {
  voice.recording?.discard()
  voice.recording = null
  voice.setState({ input: 'idle' })
}

const NOT_STARTED = 'Quorvin could not start recording. Please try again, or type your message.'

const getErrorName = (error: unknown) => (error instanceof Error ? error.name : String(error))

const isPermissionError = (error: unknown) =>
  ['NotAllowedError', 'SecurityError'].includes(getErrorName(error))
