import { createStore } from 'zustand/vanilla'
import { onSessionChange, session } from '../../../lib/session.ts'
import { localStore, STORAGE_KEYS } from '../../../lib/storage.ts'
import type { SpokenInput, VoiceDevice, VoicePorts, VoiceState } from './contract.ts'
import type { PickPhrase } from './cues/picker.ts'
import type { Recording } from './recording.ts'
import type { SpokenReply } from './spokenReply.ts'
import { VoiceStatus } from './voiceStatus.ts'

/** The voice conversation as its operations see it: its state, and what runs in it. */
export type VoiceCore = VoiceBase & { device: VoiceDevice; pickPhrase: PickPhrase }

export type VoiceBase = ReturnType<typeof createVoiceBase>

/** The part that is there from the start. */
export function createVoiceBase(ports: VoicePorts) {
  const store = createStore<VoiceState>(() => ({
    isOn: false,
    input: 'idle',
    isSpeaking: false,
    readingMessageId: null,
    selectedVoice: firstVoice(),
    availableVoices: [],
    hasNoVoices: false,
    tryAgain: null,
    lastSpokenStatusAt: 0,
    statusChanges: 0,
  }))
  return {
    ...ports,
    getState: store.getState,
    setState: store.setState,
    subscribe: store.subscribe,
    status: new VoiceStatus(() =>
      store.setState(({ statusChanges }) => ({ statusChanges: statusChanges + 1 })),
    ),
    /** From the press on the microphone until its message is in the conversation. */
    recording: null as Recording | null,
    /** What is being said, or prepared. */
    reply: null as SpokenReply | null,
    composer: null as SpokenInput | null,
  }
}

/** A persona of the account's own brings its voice along; with any other, the user's choice counts. */
const firstVoice = (): string =>
  ownVoice() ?? (localStore.read(STORAGE_KEYS.voice) || session().persona || 'quorvin')

function ownVoice(): string | null {
  const { persona, personaProfile } = session()
  return persona === 'custom' ? personaProfile?.voice_key || 'quorvin' : null
}

/** Tells the voice of a persona that the account makes its own while the page is open. */
export function followPersona(speakAs: (voice: string) => void): () => void {
  let known = ownVoice()
  return onSessionChange(() => {
    const voice = ownVoice()
    if (voice && voice !== known) speakAs(voice)
    known = voice
  })
}
