import { ACCOUNT, PEOPLE } from '../../company/company.ts'
import type { World } from '../../world/world.ts'

/** Who may use the studio, and for what. */
export default function creatives(world: World) {
  world.on('GET /api/creatives/availability', () => ({
    enabled: true,
    account_id: ACCOUNT.id,
    user_id: PEOPLE[0].id,
    interactive_prototypes: true,
  }))
}
