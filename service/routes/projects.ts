import type { World } from '../world.ts'

export default function projects(world: World) {
  world.on('GET /api/projects', () => ({ projects: [] }))
}
