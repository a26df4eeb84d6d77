import { ACCOUNT, PEOPLE } from '../company.ts'
import type { World } from '../world.ts'

export default function creatives(world: World) {
  world.on('GET /api/creatives/availability', () => ({
    enabled: true,
    account_id: ACCOUNT.id,
    user_id: PEOPLE[0].id,
  }))
}
