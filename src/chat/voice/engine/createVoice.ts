import type { VoicePort } from '../../engine/contract.ts'
import type { ActivityEntry } from '../../engine/records.ts'
import type { SpokenInput, VoiceDevice, VoicePorts, VoiceState } from './contract.ts'
import { createVoiceCore, type VoiceCore } from './core.ts'
import { createProgressCueMapper } from './cues/mapper.ts'
import {
  abortTranscription,
  cancelVoiceTurn,
  finishVoiceRecording,
  startVoiceRecording,
} from './recording.ts'
import {
  beginVoiceReply,
  cancelVoiceLoading,
  failVoiceReply,
  readAloud,
  setVoiceResponse,
  stopSpeech,
} from './speech.ts'
import { loadVoices, setSelectedVoice } from './voices.ts'
import type { VoiceStatus } from './voiceStatus.ts'

/** The voice conversation of one page. React reads it through `useVoice`. */
export interface VoiceStore {
  getState(): VoiceState
  subscribe(changed: () => void): () => void
  readonly status: VoiceStatus
  /** What the chat tells the voice about its answers. */
  readonly port: VoicePort
  /** Words the steps of one turn, for the eye and the ear alike. */
  rewordSteps(progressId: string): (entry: ActivityEntry) => ActivityEntry
  startVoiceRecording(): void
  /** Sends what was recorded. */
  finishVoiceRecording(): void
  cancelVoiceTurn(): void
  registerVoiceSubmitHandler(composer: SpokenInput | null): void
  /** Whether answers are spoken. */
  setVoiceResponse(isOn: boolean): void
  /** Reads a message, or stops when it is being read. */
  readAloud(message: { id: string; content: string }): void
  stopSpeech(): void
  /** "Continue in text": the answer goes on, without a voice. */
  cancelVoiceLoading(): void
  /** "Stop response": ends the answer too. */
  stopVoiceReply(): void
  setSelectedVoice(key: string): void
  loadVoices(): void
  /** Begins with the page; the result ends all that runs. */
  start(): () => void
}

export function createVoice(ports: VoicePorts, device: VoiceDevice): VoiceStore {
  const voice = createVoiceCore(ports, device)
  return {
    getState: voice.getState,
    subscribe: voice.subscribe,
    status: voice.status,
    port: createPort(voice),
    rewordSteps: (progressId) => createProgressCueMapper(voice.pickPhrase, progressId),
    startVoiceRecording: () => void startVoiceRecording(voice),
    finishVoiceRecording: () => finishVoiceRecording(voice),
    cancelVoiceTurn: () => cancelVoiceTurn(voice),
    registerVoiceSubmitHandler(composer) {
      voice.composer = composer
    },
    setVoiceResponse(isOn) {
      // The switch is pressed long before the first answer is heard.
      if (isOn) device.unlockAudio()
      setVoiceResponse(voice, isOn)
    },
    readAloud: (message) => readAloud(voice, message),
    stopSpeech: () => stopSpeech(voice),
    cancelVoiceLoading: () => cancelVoiceLoading(voice),
    stopVoiceReply: () => stopVoiceReply(voice),
    setSelectedVoice: (key) => setSelectedVoice(voice, key),
    loadVoices: () => void loadVoices(voice),
    start() {
      void loadVoices(voice)
      return () => cancelVoiceTurn(voice)
    },
  }
}

function createPort(voice: VoiceCore): VoicePort {
  return {
    isOn: () => voice.getState().isOn,
    begin: (model, turnId) => beginVoiceReply(voice, model, turnId),
    progress(entry) {
      voice.status.progress(entry)
      voice.reply?.announce(entry)
    },
    signal: () => voice.status.signal(),
    feed: (text, isLast) => voice.reply?.feedSpeechText(text, isLast),
    disconnected: () => voice.status.disconnected(),
    fail: (notice) => failVoiceReply(voice, notice),
    stop: () => stopSpeech(voice),
    abortTranscription: () => abortTranscription(voice),
  }
}

function stopVoiceReply(voice: VoiceCore): void {
  const { readingMessageId } = voice.getState()
  const isAnswering = voice.chat().getState().isSending || voice.recording?.isSubmitted
  abortTranscription(voice)
  cancelVoiceLoading(voice)
  if (isAnswering && readingMessageId === null) voice.chat().stop()
}
