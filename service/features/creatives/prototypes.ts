import { ACCOUNT } from '../../company/company.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'

/**
 * Endpoint that returns whether the signed-in user can use the design studio, and which of its
 * features are available.
 */
export default function creatives(world: World) {
  world.on('GET /api/creatives/availability', () => ({
    enabled: true,
    account_id: ACCOUNT.id,
    user_id: world.use(session).user.id,
    interactive_prototypes: true,
  }))
}
