import { PEOPLE } from '../../company/company.ts'
import type { World } from '../../world/world.ts'

export default function team(world: World) {
  world.on('GET /api/team/mention-users', () => ({
    users: PEOPLE.filter((person) => person.role !== 'client').map((person) => ({
      id: person.id,
      name: person.name,
      preferred_name: person.preferred_name,
      handle: person.preferred_name.toLowerCase(),
    })),
  }))
}
