import { createFakeSpeechWav, NO_SPEECH_MESSAGE } from '../../company/speech.ts'
import { refuse, type World } from '../../world/world.ts'

const VOICES = [
  { key: 'quorvin', name: 'Quorvin', description: 'Calm and clear' },
  { key: 'linden', name: 'Linden', description: 'Warm, a little slower' },
  { key: 'marlow', name: 'Marlow', description: 'Brisk and bright' },
]

/**
 * Endpoints for voice input and output. The local service can't transcribe recordings, so it
 * returns a sample text.
 */
export default function voice(world: World) {
  world.on('GET /api/voice/voices', () => ({ voices: VOICES }))

  world.on('POST /api/transcribe', ({ form }) => {
    const sound = form.get('audio')
    if (!(sound instanceof File) || !sound.size) throw refuse(422, 'There’s no recording.')
    if (!/\.(webm|m4a|mp4|ogg|wav)$/.test(sound.name))
      throw refuse(415, 'Unknown kind of recording.')
    // Only voice messages to the assistant have a `voice_turn_id`. Other recordings are dictation
    // for a text field.
    const isTurn = form.has('voice_turn_id')
    return {
      success: true,
      text: isTurn ? `${NO_SPEECH_MESSAGE} What is on my list for today?` : NO_SPEECH_MESSAGE,
    }
  })

  /**
   * Refuse access to emotion recognition, which needs an external service that this account doesn't
   * have.
   */
  world.on('GET /api/hume/access-token', () => {
    throw refuse(403, 'Not part of this account.')
  })

  world.on('POST /api/voice/speak', ({ json, request }) => {
    if (!/audio\/|\*\/\*/.test(request.headers.get('accept') ?? '*/*'))
      throw refuse(406, 'Speech comes as sound only.')
    const { text, voice: key } = json<{ text: string; voice: string }>()
    if (!text?.trim()) throw refuse(422, 'There’s nothing to read aloud.')
    if (!key) throw refuse(422, 'Choose a voice.')
    return new Response(createFakeSpeechWav(text, key), {
      headers: { 'Content-Type': 'audio/wav' },
    })
  })

  world.on('POST /api/voice/timing', ({ json }) => {
    if (!Number.isInteger(json()['ttfa_ms'])) throw refuse(422, 'Whole milliseconds, please.')
  })
}
