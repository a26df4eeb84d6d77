import { alertUser } from '../../../kit/page/browserDialogs.ts'
import type { ReadableMessage } from './contract.ts'
import type { VoiceCore } from './core.ts'
import { splitSpeechText } from './speechText.ts'
import { SpokenReply } from './spokenReply.ts'

/** Stops all speech, including speech that is being prepared. */
export function stopSpeech(voice: VoiceCore): void {
  voice.reply?.stop()
  voice.reply = null
  voice.status.reset()
  voice.setState({ isSpeaking: false, readingMessageId: null, retryTranscription: null })
}

/**
 * Called when a message was sent whose answer will be read aloud. Does nothing while the microphone
 * is on, because it would record the answer.
 */
export function beginVoiceReply(voice: VoiceCore, model: string, turnId: string | null): void {
  if (isMicrophoneOn(voice)) return
  const shouldSpeakProgress = voice.device.isPhoneWidth()
  voice.reply = new SpokenReply(voice, { turnId, messageId: null, shouldSpeakProgress })
  voice.setState({ lastSpokenStatusAt: 0 })
  voice.status.begin('working', model)
}

/** Reads a stored message aloud, or stops if it's already being read. */
export function readAloud(voice: VoiceCore, message: ReadableMessage): void {
  const isBeingRead = voice.getState().readingMessageId === message.id
  stopSpeech(voice)
  if (isBeingRead) return
  const pieces = splitSpeechText(message.content)
  if (pieces.length === 0) return alertUser('There is no answer text available to read aloud.')
  const reply = new SpokenReply(voice, {
    turnId: null,
    messageId: message.id,
    shouldSpeakProgress: false,
  })
  voice.reply = reply
  voice.setState({ readingMessageId: message.id })
  voice.status.begin('audio', voice.getModel())
  void reply.readCompleteText(pieces)
}

/**
 * If the user is still waiting for the spoken answer, displays why it failed. Otherwise, only stops
 * the spoken progress messages.
 */
export function failVoiceReply(voice: VoiceCore, message: string): void {
  if (!voice.status.isWaiting) return voice.reply?.stopProgressMessages()
  const { model } = voice.status
  stopSpeech(voice)
  // `stopSpeech` has reset the status, and only an active status can fail.
  voice.status.begin('working', model)
  voice.status.fail(message)
}

/**
 * Turns automatic reading of answers on or off. Also starts or stops reading the current answer
 * aloud.
 */
export function setVoiceResponseEnabled(voice: VoiceCore, isOn: boolean): void {
  const { isOn: wasOn, readingMessageId } = voice.getState()
  voice.setState({ isOn })
  if (isOn === wasOn || readingMessageId !== null) return
  if (!isOn) return stopSpeech(voice)
  if (voice.getChat().getState().isSending && !isMicrophoneOn(voice))
    voice.reply = new SpokenReply(voice, {
      turnId: null,
      messageId: null,
      shouldSpeakProgress: false,
    })
}

const isMicrophoneOn = ({ getState }: VoiceCore) =>
  ['opening', 'recording'].includes(getState().input)

/**
 * Called by "Continue in text". Stops reading the answer aloud and doesn't read further answers
 * aloud, either. The answer itself continues.
 */
export function cancelVoiceLoading(voice: VoiceCore): void {
  voice.setState({ isOn: false })
  stopSpeech(voice)
}
