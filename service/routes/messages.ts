import type { World } from '../world.ts'

/** The notifications behind the bell. */
export default function messages(world: World) {
  world.on('GET /api/messages/unread-count', () => ({ count: 0 }))
}
