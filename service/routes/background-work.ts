import type { World } from '../world.ts'

export default function backgroundWork(world: World) {
  world.on('GET /api/background-work', () => ({ items: [] }))
}
