import type { PlaySound } from '../../../kit/ui/media/playSound.ts'
import type { ChatStore, Refusal, SendInput } from '../../engine/contract.ts'

export interface VoiceState {
  /** Answers are spoken. */
  isOn: boolean
  input: VoiceInput
  isSpeaking: boolean
  /** The stored message that is being read aloud. */
  readingMessageId: string | null
  selectedVoice: string
  availableVoices: readonly VoiceRecord[]
  /** The list of voices could not be read. */
  hasNoVoices: boolean
  /** Seeks the words of the last recording once more, after that has failed. */
  tryAgain: (() => void) | null
  /** When a line about the work was last heard: 0 if there was none, Infinity while one is. */
  lastSpokenStatusAt: number
  /** Grows with each change of `status`, from which the facts themselves are read. */
  statusChanges: number
}

interface VoiceRecord {
  key: string
  name: string
  description: string
}

/** What the microphone is busy with. */
export type VoiceInput = 'idle' | 'opening' | 'recording' | 'transcribing'

export interface ReadableMessage {
  id: string
  content: string
}

/** What the voice conversation needs of the app around it. */
export interface VoicePorts {
  chat(): ChatStore
  /** Who answers. */
  model(): string
}

type Spoken = NonNullable<SendInput['spoken']>

/** The composer's side of spoken messages: it may hold files for them. */
export interface SpokenInput {
  /** Sends the words with what the composer holds; null when it can't send now. */
  submit(text: string, spoken: Spoken): Promise<true | Refusal> | null
  /** Puts words that were refused into the field, above what was typed since. */
  returnText(text: string): void
}

/** The machine on which the voice conversation runs. */
export interface VoiceDevice {
  /** There, the work on an answer is spoken about. */
  isPhoneWidth(): boolean
  /** The user has refused the microphone before; asking again would be in vain. */
  isMicrophoneDenied(): Promise<boolean>
  openMicrophone(): Promise<Microphone>
  /** How to give the microphone free. */
  microphoneHelp(): string
  /** Inside a press: lets sounds play later that no press asks for. */
  unlockAudio(): void
  /** Plays a sound once; the result stops it. */
  play: PlaySound
}

export interface Microphone {
  record(events: RecorderEvents): Recorder
  close(): void
}

export interface RecorderEvents {
  onSlice(slice: Blob): void
  /** The last slice has come. */
  onStop(type: string): void
  onError(): void
}

export interface Recorder {
  stop(): void
}
