/*
 * Looks up people for a search text in two places, contacts and optionally staff, and merges the
 * answers into one short list of lines. The two requests run side by side, and each record is then
 * mapped to a line whose target opens that person's panel.
 */
import { createClient, type ClientOptions } from '../../../lib/http.ts'
import { id, list, type Read, record, text } from '../../../lib/read.ts'
import { parts } from '../labels.ts'
import type { Line } from './frames.tsx'

const readContact = record({
  id,
  first_name: text,
  last_name: text,
  type: text,
  company: text,
  email: text,
})

const readStaff = record({ id, display_name: text, email: text, role: text, title: text })

/**
 * One text serves both as the general fallback and as the message for an unreachable server.
 */
const client = (fallback: string) => {
  const options: ClientOptions = { errors: ['error'], fallback, unreachable: fallback }
  return createClient(options)
}
const askContacts = client('Contacts could not be searched.')
const askStaff = client('Staff could not be searched.')

const MAX = 5
const ROOM = 6

/** Returns up to five contacts, then staff members as long as there is room. */
export async function searchPeople(search: string, hasStaff: boolean): Promise<readonly Line[]> {
  // `hasStaff` decides whether the staff request is sent at all; otherwise an empty list takes its
  // place.
  const [{ data }, { staff }] = await Promise.all([
    askContacts('/api/contacts/list', {
      read: record({ data: list(readContact) }),
      query: { search, scope: 'all', per_page: MAX },
    }),
    hasStaff
      ? askStaff('/api/contacts/staff', {
          query: { search },
          read: record({ staff: list(readStaff) }),
        })
      : { staff: [] },
  ])
  // Three contacts and five staff members give three contacts and the first three staff members.
  return [...data.slice(0, MAX).map(contactLine), ...staff.slice(0, MAX).map(staffLine)].slice(
    0,
    ROOM,
  )
}

function contactLine({
  id,
  first_name,
  last_name,
  type,
  company,
  email,
}: Read<typeof readContact>): Line {
  // If both names are empty, the title is `Contact`, so the line still has text to click.
  const name = [first_name, last_name].filter(Boolean).join(' ').trim() || 'Contact'
  return {
    id: `contact ${id}`,
    title: name,
    detail: parts(type, company, email),
    target: { panel: 'contactView', id, extra: name },
  }
}

function staffLine({ id, display_name, email, role, title }: Read<typeof readStaff>): Line {
  // The email stands in for a missing display name.
  const name = display_name || email || 'Staff member'
  return {
    id: `staff ${id}`,
    title: name,
    detail: parts(role, title, email),
    target: { panel: 'userProfile', id, extra: name },
  }
}
