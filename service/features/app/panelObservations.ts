import type { World } from '../../world/world.ts'

/** Receives what the panels report to the assistant. */
export default function panelObservations(world: World) {
  world.on('POST /api/panel-observations', () => ({ id: String(world.nextId()) }))
}
