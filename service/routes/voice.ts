import { refuse, type World } from '../world.ts'

const VOICES = [
  { key: 'quorvin', name: 'Quorvin', description: 'Calm and clear' },
  { key: 'linden', name: 'Linden', description: 'Warm, a little slower' },
  { key: 'marlow', name: 'Marlow', description: 'Brisk and bright' },
]

/** Speech in both directions. It has no ears: every recording says the same, unless a test replaces the answer. */
export default function voice(world: World) {
  world.on('GET /api/voice/voices', () => ({ voices: VOICES }))

  world.on('POST /api/transcribe', ({ form }) => {
    const sound = form.get('audio')
    if (!(sound instanceof File) || !sound.size) throw refuse(422, 'There is no recording.')
    if (!/\.(webm|m4a|ogg|wav)$/.test(sound.name)) throw refuse(415, 'Unknown kind of recording.')
    if (!form.get('voice_turn_id')) throw refuse(422, 'The voice turn is missing.')
    return { success: true, text: 'What is on my calendar today?' }
  })
}
