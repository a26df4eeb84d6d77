import { createHttpClient } from './http.ts'
import { id, list, object, text, type Read } from './read.ts'

/** A team member, who can be assigned to a task or mentioned as "@handle". */
const readPerson = object({ id, name: text, preferred_name: text, handle: text })

export type Person = Read<typeof readPerson>

const request = createHttpClient({ fallbackMessage: 'The team could not be loaded.' })

export async function loadTeamMembers(signal: AbortSignal): Promise<readonly Person[]> {
  const { users } = await request('/api/team/mention-users', {
    signal,
    read: object({ users: list(readPerson) }),
  })
  return users
}
