/*
 * Registers one record at `/api/profile`, with location services off at first.
 */
import type { World } from '../world.ts'

export default function profile(world: World) {
  return world.record('/api/profile', {
    item: 'profile',
    sample: { location_services_enabled: false },
  })
}
