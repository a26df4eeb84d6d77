import type { World } from '../world.ts'

const VOICES = [
  { key: 'quorvin', name: 'Quorvin', description: 'Calm and clear' },
  { key: 'linden', name: 'Linden', description: 'Warm, a little slower' },
  { key: 'marlow', name: 'Marlow', description: 'Brisk and bright' },
]

export default function voice(world: World) {
  world.on('GET /api/voice/voices', () => ({ voices: VOICES }))
}
