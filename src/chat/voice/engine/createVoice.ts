import type { VoicePort } from '../../engine/contract.ts'
import type { SpokenInput, VoiceDevice, VoicePorts, VoiceState } from './contract.ts'
import { createVoiceCore } from './core.ts'
import { abortTranscription, cancelVoiceTurn } from './recording.ts'
import { finishVoiceRecording, startVoiceRecording } from './recording.ts'
import { stopSpeech } from './speech.ts'
import type { VoiceStatus } from './voiceStatus.ts'

/** The voice conversation of one page. React reads it through `useVoice`. */
export interface VoiceStore {
  getState(): VoiceState
  subscribe(changed: () => void): () => void
  readonly status: VoiceStatus
  /** What the chat tells the voice about its answers. */
  readonly port: VoicePort
  startVoiceRecording(): void
  finishVoiceRecording(): void
  cancelVoiceTurn(): void
  registerVoiceSubmitHandler(composer: SpokenInput | null): void
  /** Ends all that runs. */
  close(): void
}

export function createVoice(ports: VoicePorts, device: VoiceDevice): VoiceStore {
  const voice = createVoiceCore(ports, device)
  const nothing = () => {}
  return {
    getState: voice.getState,
    subscribe: voice.subscribe,
    status: voice.status,
    port: {
      isOn: () => voice.getState().isOn,
      begin: nothing,
      progress: nothing,
      signal: nothing,
      feed: nothing,
      disconnected: nothing,
      fail: nothing,
      stop: () => stopSpeech(voice),
      abortTranscription: () => abortTranscription(voice),
    },
    startVoiceRecording: () => void startVoiceRecording(voice),
    finishVoiceRecording: () => finishVoiceRecording(voice),
    cancelVoiceTurn: () => cancelVoiceTurn(voice),
    registerVoiceSubmitHandler(composer) {
      voice.composer = composer
    },
    close: () => cancelVoiceTurn(voice),
  }
}
