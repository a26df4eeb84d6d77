import type { World } from '../world.ts'

export default function folders(world: World) {
  world.on('GET /api/folders', () => ({ folders: [] }))
}
