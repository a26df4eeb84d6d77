import { listOf, textOf, type Fields } from '../../../lib/read.ts'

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

export const readPeople = (users: unknown): ShareableUser[] =>
  listOf<Fields>(users).map((user) => ({
    id: Number(user['id']),
    name: textOf(user['display_name']) || textOf(user['preferred_name']) || textOf(user['name']),
    email: textOf(user['email']),
    role: textOf(user['role']),
  }))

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
