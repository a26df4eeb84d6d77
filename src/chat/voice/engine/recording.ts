import { alertUser } from '../../../kit/page/ask.ts'
import type { Microphone, Recorder } from './contract.ts'
import type { VoiceCore } from './core.ts'
import { VocalEmotionCapture } from './emotion/capture.ts'
import { stopSpeech } from './speech.ts'
import { transcribeAndSend } from './transcription.ts'

/** One spoken message. Once it is dropped, nothing of it is sent, whatever still arrives. */
export class Recording {
  /** Its words are on their way into the conversation. */
  isSubmitted = false
  /** The visit to a conversation for which it was finished: in any other its words aren't sent. */
  visit: number | null = null
  microphone: Microphone | null = null
  recorder: Recorder | null = null
  readonly slices: Blob[] = []
  readonly #controller = new AbortController()

  constructor(readonly emotion = new VocalEmotionCapture()) {}

  get signal(): AbortSignal {
    return this.#controller.signal
  }

  get isDropped(): boolean {
    return this.signal.aborted
  }

  drop(): void {
    this.#controller.abort()
    this.microphone?.close()
    this.emotion.abort()
  }
}

/** While the microphone opens, and while it records, a second press changes nothing. */
export async function startVoiceRecording(voice: VoiceCore): Promise<void> {
  const { input } = voice.getState()
  if (input === 'opening' || input === 'recording') return
  abortTranscription(voice)
  stopSpeech(voice)
  const recording = new Recording()
  voice.recording = recording
  voice.setState({ input: 'opening' })
  try {
    await open(voice, recording)
  } catch (error) {
    if (recording.isDropped) return
    dropRecording(voice)
    console.error('[VOICE] Recording could not start', nameOf(error))
    alertUser(isRefused(error) ? voice.device.microphoneHelp() : NOT_STARTED)
  }
}

async function open(voice: VoiceCore, recording: Recording): Promise<void> {
  if (await voice.device.isMicrophoneDenied()) {
    if (recording.isDropped) return
    dropRecording(voice)
    return alertUser(voice.device.microphoneHelp())
  }
  if (recording.isDropped) return
  void recording.emotion.start()
  const microphone = await voice.device.openMicrophone()
  recording.microphone = microphone
  if (recording.isDropped) return microphone.close()
  const interrupt = () => {
    if (recording.isDropped) return
    cancelVoiceTurn(voice)
    alertUser('The recording was interrupted. Please try again, or type your message.')
  }
  recording.recorder = microphone.record({
    onSlice(slice) {
      recording.slices.push(slice)
      recording.emotion.pushChunk(slice)
    },
    onError: interrupt,
    onStop(type) {
      microphone.close()
      if (recording.isDropped) return
      // Its device has gone: without a press, nothing is sent.
      if (voice.getState().input !== 'transcribing') return interrupt()
      const sound = new Blob(recording.slices, {
        type: type || recording.slices[0]?.type || 'audio/webm',
      })
      void transcribeAndSend(voice, recording, sound)
    },
  })
  voice.setState({ input: 'recording' })
}

/** "Finish & Send": the recorder hands its last slice over, then the words are sought. */
export function finishVoiceRecording(voice: VoiceCore): void {
  if (voice.getState().input !== 'recording') return
  awaitWords(voice)
  voice.recording?.recorder?.stop()
}

function awaitWords(voice: VoiceCore): void {
  voice.setState({ input: 'transcribing' })
  if (!voice.getState().isOn) return
  voice.status.begin('transcribing', voice.model())
  voice.device.unlockAudio()
}

/** What was said need not be said again because the service was away. */
export function tryAgain(voice: VoiceCore, { emotion, visit }: Recording, sound: Blob): void {
  stopSpeech(voice)
  const recording = new Recording(emotion)
  recording.visit = visit
  voice.recording = recording
  awaitWords(voice)
  void transcribeAndSend(voice, recording, sound)
}

/** Throws the recording away. Words that the conversation hasn't taken in yet go to the composer. */
export function cancelVoiceTurn(voice: VoiceCore): void {
  const isSubmitted = voice.recording?.isSubmitted
  dropRecording(voice)
  stopSpeech(voice)
  if (isSubmitted) voice.chat().stop()
}

export function abortTranscription(voice: VoiceCore): void {
  if (voice.getState().input === 'transcribing') dropRecording(voice)
}

export function dropRecording(voice: VoiceCore): void {
  voice.recording?.drop()
  voice.recording = null
  voice.setState({ input: 'idle' })
}

const NOT_STARTED = 'Quorvin could not start recording. Please try again, or type your message.'

const nameOf = (error: unknown) => (error instanceof Error ? error.name : String(error))

const isRefused = (error: unknown) => ['NotAllowedError', 'SecurityError'].includes(nameOf(error))
