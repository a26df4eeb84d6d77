import { createStore } from 'zustand/vanilla'
import { localStore } from '../../../lib/storage.ts'
import type { SpokenInput, VoiceDevice, VoicePorts, VoiceState } from './contract.ts'
import { createCuePhrasePicker } from './cues/picker.ts'
import type { Recording } from './recording.ts'
import type { SpokenReply } from './spokenReply.ts'
import { firstVoice } from './voices.ts'
import { VoiceStatus } from './voiceStatus.ts'

export type VoiceCore = ReturnType<typeof createVoiceCore>

/** The voice conversation as its operations see it: its state, and what runs in it. */
export function createVoiceCore(ports: VoicePorts, device: VoiceDevice) {
  const store = createStore<VoiceState>(() => ({
    isOn: false,
    input: 'idle',
    isSpeaking: false,
    readingMessageId: null,
    selectedVoice: firstVoice(),
    availableVoices: [],
    lastSpokenStatusAt: 0,
    statusChanges: 0,
  }))
  return {
    ...ports,
    device,
    pickPhrase: createCuePhrasePicker(localStore),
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
