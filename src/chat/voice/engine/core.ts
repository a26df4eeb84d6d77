import { createStore } from 'zustand/vanilla'
import { onSessionChange, getSession } from '../../../lib/session.ts'
import { localStore, STORAGE_KEYS } from '../../../lib/storage.ts'
import type { VoiceComposer, VoiceDevice, VoicePorts, VoiceState } from './contract.ts'
import type { PickPhrase } from './cues/picker.ts'
import type { Recording } from './recording.ts'
import type { SpokenReply } from './spokenReply.ts'
import { VoiceStatus } from './voiceStatus.ts'

/**
 * State and dependencies of the voice features, shared by their operations. The voice engine adds
 * `device` and `pickPhrase` when it has loaded.
 */
export type VoiceCore = VoiceBase & { device: VoiceDevice; pickPhrase: PickPhrase }

export type VoiceBase = ReturnType<typeof createVoiceBase>

/**
 * State and dependencies of the voice features that are available before the voice engine has
 * loaded.
 */
export function createVoiceBase(ports: VoicePorts) {
  const store = createStore<VoiceState>(() => ({
    isOn: false,
    input: 'idle',
    isSpeaking: false,
    readingMessageId: null,
    selectedVoice: getInitialVoice(),
    availableVoices: [],
    hasNoVoices: false,
    retryTranscription: null,
    lastSpokenStatusAt: 0,
    statusChangeCount: 0,
  }))
  return {
    ...ports,
    getState: store.getState,
    setState: store.setState,
    subscribe: store.subscribe,
    status: new VoiceStatus(() =>
      store.setState(({ statusChangeCount }) => ({ statusChangeCount: statusChangeCount + 1 })),
    ),
    /**
     * The current recording. Set from the click on the microphone until the message is in the
     * conversation.
     */
    recording: null as Recording | null,
    /** The reply that is being spoken or prepared. */
    reply: null as SpokenReply | null,
    /** The composer, which sends spoken messages. Null while none is displayed. */
    composer: null as VoiceComposer | null,
  }
}

/**
 * Returns the voice to start with: the custom persona's own voice if there is one, or else the
 * user's choice.
 */
const getInitialVoice = (): string =>
  getCustomPersonaVoice() ??
  (localStore.read(STORAGE_KEYS.voice) || getSession().persona || 'quorvin')

function getCustomPersonaVoice(): string | null {
  const { persona, personaProfile } = getSession()
  return persona === 'custom' ? personaProfile?.voice_key || 'quorvin' : null
}

/**
 * Calls `onChange` when the account gets a custom persona, or its custom persona gets another
 * voice, while the page is open.
 */
export function onPersonaVoiceChange(onChange: (voice: string) => void): () => void {
  let lastVoice = getCustomPersonaVoice()
  return onSessionChange(() => {
    const voice = getCustomPersonaVoice()
    if (voice && voice !== lastVoice) onChange(voice)
    lastVoice = voice
  })
}
