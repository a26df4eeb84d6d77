import { createClient } from '../../../lib/http.ts'

/** Somebody of this account, with whom conversations and answers can be shared. */
export interface ShareableUser {
  id: number
  name: string
  email: string
  role: string
}

const ROLES = [
  { role: 'admin', heading: 'Admins' },
  { role: 'staff', heading: 'Staff' },
  { role: 'client', heading: 'Clients' },
]

const NOT_LOADED = 'The account user list could not be loaded.'

const request = createClient({ errors: ['error'], fallback: NOT_LOADED, unreachable: NOT_LOADED })

export async function loadPeople(signal: AbortSignal): Promise<ShareableUser[]> {
  const { users } = await request('/api/chat/shareable-users', { signal })
  return listOf(users).map(readPerson)
}

/** Those whose name, address or role holds the words, by role; the rest of the roles isn't listed. */
export function groupPeople(people: readonly ShareableUser[], search: string) {
  const wanted = search.trim().toLowerCase()
  const found = people.filter(({ name, email, role }) =>
    `${name} ${email} ${role}`.toLowerCase().includes(wanted),
  )
  return ROLES.map(({ role, heading }) => ({
    heading,
    people: found.filter((person) => person.role === role),
  })).filter((group) => group.people.length > 0)
}

export const countPeople = (count: number) =>
  `${count} ${count === 1 ? 'person' : 'people'} selected`

export const listOf = (value: unknown): Record<string, unknown>[] =>
  Array.isArray(value) ? value : []

function readPerson(user: Record<string, unknown>): ShareableUser {
  const text = (field: string) => (typeof user[field] === 'string' ? user[field] : '')
  return {
    id: Number(user['id']),
    name: text('display_name') || text('preferred_name') || text('name'),
    email: text('email'),
    role: text('role'),
  }
}
