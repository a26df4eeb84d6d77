/*
 * Lists the team members a message can mention, with the preferred name in lower case as the
 * handle.
 */
import type { World } from '../../world/world.ts'
import people from '../users/people.ts'

export default function team(world: World) {
  world.on('GET /api/team/mention-users', () => ({
    users: world
      .use(people)
      .getTeam()
      .map(({ id, name, preferred_name }) => ({
        ...{ id, name, preferred_name },
        handle: preferred_name.toLowerCase(),
      })),
  }))
}
