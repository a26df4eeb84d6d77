import { vi } from 'vitest'
import type { ChatState, ChatStore, RejectionReason, SendInput } from '../../engine/contract.ts'
import { stubBrowserDialogs } from '../../engine/fakeService.ts'
import type { PlaybackEvents } from '../../../kit/ui/media/playSound.ts'
import type { Microphone, RecorderEvents, VoiceComposer, VoiceDevice } from './contract.ts'
import { createVoiceBase } from './core.ts'
import { createVoiceEngine } from './createVoiceEngine.ts'

/** The voice features on a fake device that is controlled by the test. */
export function createFakeVoice({ isPhone = false, isDenied = false } = {}) {
  const alerts = stubBrowserDialogs()
  const microphones: FakeMicrophone[] = []
  const sounds: FakeSound[] = []
  const device: VoiceDevice = {
    isPhoneWidth: () => isPhone,
    isMicrophoneDenied: async () => isDenied,
    openMicrophone: () =>
      new Promise((resolve, reject) => microphones.push(createFakeMicrophone(resolve, reject))),
    getMicrophoneHelp: () => 'Allow the microphone.',
    unlockAudio: () => {},
    play(sound, events) {
      const entry = { sound, events, isStopped: false }
      sounds.push(entry)
      return () => {
        entry.isStopped = true
      }
    },
  }

  const sent: SendInput[] = []
  const state = { threadId: 7, visitCount: 1, isSending: false } as ChatState
  let sendResult: true | RejectionReason = true
  const chat = {
    getState: () => state,
    stop: vi.fn(),
    prefillUserInput: vi.fn(),
    send(input: SendInput) {
      sent.push(input)
      return { accepted: Promise.resolve(sendResult), done: Promise.resolve() }
    },
  }
  const base = createVoiceBase({
    getChat: () => chat as unknown as ChatStore,
    getModel: () => 'm-a',
  })
  // Like `createVoiceStore`, but the voice engine doesn't have to be loaded first.
  const voice = {
    getState: base.getState,
    status: base.status,
    registerVoiceSubmitHandler(composer: VoiceComposer) {
      base.composer = composer
    },
    ...createVoiceEngine(base, device),
  }
  return {
    voice,
    alerts,
    microphones,
    sent,
    chat,
    state,
    /** Lets the chat reject all further messages. */
    rejectMessages(reason: RejectionReason) {
      sendResult = reason
    },
    /** Returns the text of each sound that was played so far. */
    getPlayedTexts: () => Promise.all(sounds.map(({ sound }) => sound.text())),
    sounds,
    playLastToEnd() {
      sounds.at(-1)!.events.onPlaying()
      sounds.at(-1)!.events.onEnd()
    },
  }
}

interface FakeSound {
  sound: Blob
  events: PlaybackEvents
  isStopped: boolean
}

type FakeMicrophone = ReturnType<typeof createFakeMicrophone>

function createFakeMicrophone(
  resolve: (microphone: Microphone) => void,
  reject: (error: Error) => void,
) {
  let events: RecorderEvents
  const microphone = {
    isOpen: false,
    denyAccess: reject,
    grantAccess() {
      microphone.isOpen = true
      resolve({
        record(recorderEvents) {
          events = recorderEvents
          return { stop: () => events.onStop('audio/webm;codecs=opus') }
        },
        close() {
          microphone.isOpen = false
        },
      })
    },
    hear: (bytes: number) => events.onSlice(new Blob([new Uint8Array(bytes)])),
    fail: () => events.onError(),
    unplug: () => events.onStop(''),
  }
  return microphone
}
