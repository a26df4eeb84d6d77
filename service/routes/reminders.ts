import type { World } from '../world.ts'

export default function reminders(world: World) {
  world.on('GET /api/reminders/check', () => ({ chat_presentations: [] }))
}
