import { createHttpClient } from './http.ts'
import { id, list, record, text, type Read } from './read.ts'

/** A team member, who can be assigned to a task or mentioned as "@handle". */
const readPerson = record({ id, name: text, preferred_name: text, handle: text })

export type Person = Read<typeof readPerson>

const request = createHttpClient({ fallback: 'The team could not be loaded.' })

export async function loadTeamMembers(signal: AbortSignal): Promise<readonly Person[]> {
  const { users } = await request('/api/team/mention-users', {
    signal,
    read: record({ users: list(readPerson) }),
  })
  return users
}
