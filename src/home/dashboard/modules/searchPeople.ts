import { createClient, type ClientOptions } from '../../../lib/http.ts'
import { parts } from '../words.ts'
import type { Line } from './frames.tsx'

interface Contact {
  id: number
  first_name?: string | null
  last_name?: string | null
  type?: string | null
  company?: string | null
  email?: string | null
}

interface Staff {
  id: number
  display_name?: string | null
  email?: string | null
  role?: string | null
  title?: string | null
}

const client = (fallback: string) => {
  const options: ClientOptions = { errors: ['error'], fallback, unreachable: fallback }
  return createClient(options)
}
const askContacts = client('Contacts could not be searched.')
const askStaff = client('Staff could not be searched.')

const MOST = 5
const ROOM = 6

/** Up to five contacts first, then whoever of the staff still has room. */
export async function searchPeople(search: string, hasStaff: boolean): Promise<readonly Line[]> {
  const [{ data = [] }, { staff = [] }] = await Promise.all([
    askContacts<{ data?: Contact[] }>('/api/contacts/list', {
      query: { search, scope: 'all', per_page: MOST },
    }),
    hasStaff
      ? askStaff<{ staff?: Staff[] }>('/api/contacts/staff', { query: { search } })
      : { staff: [] },
  ])
  return [...data.slice(0, MOST).map(contactLine), ...staff.slice(0, MOST).map(staffLine)].slice(
    0,
    ROOM,
  )
}

function contactLine({ id, first_name, last_name, type, company, email }: Contact): Line {
  const name = [first_name, last_name].filter(Boolean).join(' ').trim() || 'Contact'
  return {
    id: `contact ${id}`,
    title: name,
    detail: parts(type, company, email),
    way: { panel: 'contactView', id: Number(id), extra: name },
  }
}

function staffLine({ id, display_name, email, role, title }: Staff): Line {
  const name = display_name || email || 'Staff member'
  return {
    id: `staff ${id}`,
    title: name,
    detail: parts(role, title, email),
    way: { panel: 'userProfile', id: Number(id), extra: name },
  }
}
