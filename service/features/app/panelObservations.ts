import type { World } from '../../world/world.ts'

/**
 * Accepts the descriptions of open panels that the app sends for the assistant, and ignores them.
 */
export default function panelObservations(world: World) {
  world.on('POST /api/panel-observations', () => ({ id: String(world.nextId()) }))
}
