/*
 * Answers one request with a referral code and link, next to fixed credit and referral figures.
 */
import { ACCOUNT } from '../../company/company.ts'
import type { World } from '../../world/world.ts'
import session from '../app/session.ts'

/** Endpoint that returns the user's code for inviting new customers. */
export default function referrals(world: World) {
  world.on('GET /api/referrals/me', () => {
    const { user } = world.use(session)
    // The slug "north" and user 12 give "NORTH-12", which the link repeats.
    const code = `${ACCOUNT.slug}-${user.id}`.toUpperCase()
    return {
      code,
      invite_url: `https://quorvin.example/join/${code}`,
      max_credit_cents: 4900,
      pending_referrals: 2,
      credited_referrals: 1,
    }
  })
}
