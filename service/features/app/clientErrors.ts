/*
 * Accepts client error reports by POST and does nothing with them.
 */
import type { World } from '../../world/world.ts'

export default function clientErrors(world: World) {
  world.on('POST /api/client-error', () => {})
}
