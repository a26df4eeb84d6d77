import type { PlaySound } from '../../../kit/ui/media/playSound.ts'
import type { ChatStore, RejectionReason, SendInput } from '../../engine/contract.ts'

export interface VoiceState {
  /** Whether answers are read aloud. */
  isOn: boolean
  input: MicrophoneState
  isSpeaking: boolean
  /** ID of the stored message that is being read aloud. */
  readingMessageId: string | null
  selectedVoice: string
  availableVoices: readonly VoiceRecord[]
  /** Whether there are no voices to choose from, or their list couldn't be loaded. */
  hasNoVoices: boolean
  /**
   * Transcribes the last recording again after its transcription has failed. Null if there is
   * nothing to retry.
   */
  retryTranscription: (() => void) | null
  /**
   * When a progress message was last spoken. 0 if there was none, `Infinity` while one is being
   * spoken.
   */
  lastSpokenStatusAt: number
  /**
   * Number of times that the voice `status` has changed. This notifies components of changes,
   * because `status` isn't part of this state.
   */
  statusChangeCount: number
}

interface VoiceRecord {
  key: string
  name: string
  description: string
}

/** The current use of the microphone. */
export type MicrophoneState = 'idle' | 'opening' | 'recording' | 'transcribing'

export interface ReadableMessage {
  id: string
  content: string
}

/** Dependencies of the voice features. */
export interface VoicePorts {
  getChat(): ChatStore
  /** Returns the AI model that answers the user's messages. */
  getModel(): string
}

type Spoken = NonNullable<SendInput['spoken']>

/**
 * The composer, as used by the voice features. It sends the spoken messages, because they may
 * include files that are attached there.
 */
export interface VoiceComposer {
  /** Sends the text with the composer's files. Returns null if nothing can be sent now. */
  submit(text: string, spoken: Spoken): Promise<true | RejectionReason> | null
  /** Inserts a rejected text into the text field, above everything that was typed since. */
  restoreUnsentText(text: string): void
}

/** Functions of the device that the voice features need, such as access to the microphone. */
export interface VoiceDevice {
  /** Whether the screen is small. If so, progress messages are spoken, too. */
  isPhoneWidth(): boolean
  /** Whether the user has denied access to the microphone. Asking again would have no effect. */
  isMicrophoneDenied(): Promise<boolean>
  openMicrophone(): Promise<Microphone>
  /** Explains how to allow access to the microphone. */
  getMicrophoneHelp(): string
  /** Must be called during a click. Allows sounds to play later without one. */
  unlockAudio(): void
  /** Plays a sound once. Returns a function that stops it. */
  play: PlaySound
}

export interface Microphone {
  record(events: RecorderEvents): Recorder
  close(): void
}

export interface RecorderEvents {
  onSlice(slice: Blob): void
  /** Called after the last slice of the recording, with the recording's MIME type. */
  onStop(type: string): void
  onError(): void
}

export interface Recorder {
  stop(): void
}
