import { localStore } from '../../../lib/storage.ts'
import type { VoicePort } from '../../engine/ports.ts'
import type { ReadableMessage, VoiceDevice } from './contract.ts'
import type { VoiceBase, VoiceCore } from './core.ts'
import { createProgressCueMapper } from './cues/mapper.ts'
import { createCuePhrasePicker } from './cues/picker.ts'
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
  setVoiceResponseEnabled,
  stopSpeech,
} from './speech.ts'
import { loadVoices, setSelectedVoice } from './voices.ts'

/** Recording, transcription and speech. The code is loaded after the page. */
export type VoiceEngine = ReturnType<typeof createVoiceEngine>

export function createVoiceEngine(base: VoiceBase, device: VoiceDevice) {
  const pickPhrase = createCuePhrasePicker(localStore)
  const voice: VoiceCore = Object.assign(base, { device, pickPhrase })
  return {
    port: createVoiceInterfaceForChat(voice),
    createStepRewriter: (progressId: string) =>
      createProgressCueMapper(voice.pickPhrase, progressId),
    startVoiceRecording: () => void startVoiceRecording(voice),
    finishVoiceRecording: () => finishVoiceRecording(voice),
    cancelVoiceTurn: () => cancelVoiceTurn(voice),
    setVoiceResponse(isOn: boolean) {
      // Some browsers only allow sounds after one was played during a click. The first answer is
      // read aloud long after this click, so unlock audio now.
      if (isOn) device.unlockAudio()
      setVoiceResponseEnabled(voice, isOn)
    },
    readAloud: (message: ReadableMessage) => readAloud(voice, message),
    stopSpeech: () => stopSpeech(voice),
    cancelVoiceLoading: () => cancelVoiceLoading(voice),
    stopVoiceReply: () => stopVoiceReply(voice),
    setSelectedVoice: (key: string) => setSelectedVoice(voice, key),
    loadVoices: () => void loadVoices(voice),
  }
}

function createVoiceInterfaceForChat(voice: VoiceCore): VoicePort {
  /**
   * Returns the spoken reply to the current answer. Null while another message is being read aloud
   * or the next one is being recorded, because the answer must not be spoken then.
   */
  const getReplyForCurrentAnswer = () =>
    voice.reply?.subject.messageId === null ? voice.reply : null
  return {
    isOn: () => voice.getState().isOn,
    begin: (model, turnId) => beginVoiceReply(voice, model, turnId),
    progress(entry) {
      const reply = getReplyForCurrentAnswer()
      if (!reply) return
      voice.status.reportProgress(entry)
      reply.announce(entry)
    },
    reportActivity: () => {
      if (getReplyForCurrentAnswer()) voice.status.reportActivity()
    },
    feed: (text, isLast) => getReplyForCurrentAnswer()?.feedSpeechText(text, isLast),
    disconnected: () => {
      if (getReplyForCurrentAnswer()) voice.status.disconnected()
    },
    fail: (notice) => {
      if (getReplyForCurrentAnswer()) failVoiceReply(voice, notice)
    },
    stop: () => stopSpeech(voice),
    abortTranscription: () => abortTranscription(voice),
  }
}

function stopVoiceReply(voice: VoiceCore): void {
  const { readingMessageId } = voice.getState()
  const isAnswering = voice.getChat().getState().isSending || voice.recording?.isSubmitted
  abortTranscription(voice)
  cancelVoiceLoading(voice)
  if (isAnswering && readingMessageId === null) voice.getChat().stop()
}
