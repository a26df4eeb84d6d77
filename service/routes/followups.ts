import type { World } from '../world.ts'

/** Additions to a request that is still being answered. */
export default function followups(world: World) {
  world.on('GET /api/chat/followups', () => ({ enabled: false, runs: [] }))
}
