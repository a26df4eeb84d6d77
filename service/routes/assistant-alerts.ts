import type { World } from '../world.ts'

/** What the assistant says of its own accord. */
export default function assistantAlerts(world: World) {
  world.on('POST /api/assistant-alerts/present', () => ({ messages: [] }))
}
