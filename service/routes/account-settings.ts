import type { World } from '../world.ts'
import session from './session.ts'

export default function accountSettings(world: World) {
  const facts = world.use(session)
  world.on('GET /api/account-settings', () => ({
    is_owner: facts.role === 'admin',
    persona_profile: facts.personaProfile,
  }))
}
