import type { World } from '../world.ts'

export default function profile(world: World) {
  const own = { location_services_enabled: false }
  world.on('GET /api/profile', () => ({ profile: own }))
  return own
}
