import { createClient } from './http.ts'

/** Somebody of the team, who can be chosen for a task or addressed as "@handle". */
export interface Person {
  id: number
  name: string
  preferred_name?: string | null
  handle: string
}

const request = createClient({ fallback: 'The team could not be loaded.' })

export async function loadPeople(signal: AbortSignal): Promise<readonly Person[]> {
  const { users } = await request('/api/team/mention-users', { signal })
  return Array.isArray(users) ? (users as Person[]) : []
}
