import { alertUser } from '../../../kit/page/ask.ts'
import type { ReadableMessage } from './contract.ts'
import type { VoiceCore } from './core.ts'
import { splitSpeechText } from './speechText.ts'
import { SpokenReply } from './spokenReply.ts'

/** Ends all speech and its preparation. */
export function stopSpeech(voice: VoiceCore): void {
  voice.reply?.stop()
  voice.reply = null
  voice.status.reset()
  voice.setState({ isSpeaking: false, readingMessageId: null, tryAgain: null })
}

/** A message was sent whose answer is to be heard, unless the microphone would hear it too. */
export function beginVoiceReply(voice: VoiceCore, model: string, turnId: string | null): void {
  if (isListening(voice)) return
  const cues = voice.device.isPhoneWidth()
  voice.reply = new SpokenReply(voice, { turnId, messageId: null, cues })
  voice.setState({ lastSpokenStatusAt: 0 })
  voice.status.begin('working', model)
}

/** Reads a stored message; asked again for the same one, it stops. */
export function readAloud(voice: VoiceCore, message: ReadableMessage): void {
  const isBeingRead = voice.getState().readingMessageId === message.id
  stopSpeech(voice)
  if (isBeingRead) return
  const pieces = splitSpeechText(message.content)
  if (pieces.length === 0) return alertUser('There is no answer text available to read aloud.')
  const reply = new SpokenReply(voice, { turnId: null, messageId: message.id, cues: false })
  voice.reply = reply
  voice.setState({ readingMessageId: message.id })
  voice.status.begin('audio', voice.model())
  void reply.read(pieces)
}

/** Tells the user why no answer is heard, if one is still awaited. */
export function failVoiceReply(voice: VoiceCore, message: string): void {
  if (!voice.status.waiting) return voice.reply?.stopReadAloud()
  const { model } = voice.status
  stopSpeech(voice)
  voice.status.begin('working', model)
  voice.status.fail(message)
}

/** Whether answers are spoken from now on; one that is just coming joins in or falls silent. */
export function setVoiceResponse(voice: VoiceCore, isOn: boolean): void {
  const { isOn: wasOn, readingMessageId } = voice.getState()
  voice.setState({ isOn })
  if (isOn === wasOn || readingMessageId !== null) return
  if (!isOn) return stopSpeech(voice)
  if (voice.chat().getState().isSending && !isListening(voice))
    voice.reply = new SpokenReply(voice, { turnId: null, messageId: null, cues: false })
}

const isListening = ({ getState }: VoiceCore) => ['opening', 'recording'].includes(getState().input)

/** "Continue in text". */
export function cancelVoiceLoading(voice: VoiceCore): void {
  voice.setState({ isOn: false })
  stopSpeech(voice)
}
