/*
 * Searches contacts and, if the caller allows it, staff members, and turns both into the same kind
 * of line for one mixed list. Each response is checked by a reader before its records are mapped,
 * and contacts come first in the result. Nothing is kept between searches.
 */
import { createHttpClient, type ClientOptions } from '../../../lib/http.ts'
import { id, list, type Read, object, text } from '../../../lib/read.ts'
import { joinWithMiddleDots } from '../labels.ts'
import type { Line } from './moduleData.ts'

const readContact = object({
  id,
  first_name: text,
  last_name: text,
  type: text,
  company: text,
  email: text,
})

const readStaff = object({ id, display_name: text, email: text, role: text, title: text })

const createSearchClient = (fallbackErrorMessage: string) => {
  const options: ClientOptions = {
    errorMessageSources: ['error'],
    fallbackMessage: fallbackErrorMessage,
    unreachable: fallbackErrorMessage,
  }
  return createHttpClient(options)
}
const requestContacts = createSearchClient('Contacts could not be searched.')
const requestStaff = createSearchClient('Staff could not be searched.')

const MAX_PER_GROUP = 5
const MAX_RESULTS = 6

/** Returns at most six results: up to five contacts, followed by staff members. */
export async function searchContactsAndStaff(
  search: string,
  canSearchStaff: boolean,
): Promise<readonly Line[]> {
  // Both requests start together. If either fails, the whole search fails and the other's results
  // are dropped. Without staff access no staff request is sent, and the plain object simply passes
  // through `Promise.all`.
  const [{ data }, { staff }] = await Promise.all([
    requestContacts('/api/contacts/list', {
      read: object({ data: list(readContact) }),
      query: { search, scope: 'all', per_page: MAX_PER_GROUP },
    }),
    canSearchStaff
      ? requestStaff('/api/contacts/staff', {
          query: { search },
          read: object({ staff: list(readStaff) }),
        })
      : { staff: [] },
  ])
  // Five contacts leave room for one staff member, while two contacts leave room for four.
  return [
    ...data.slice(0, MAX_PER_GROUP).map(toContactRow),
    ...staff.slice(0, MAX_PER_GROUP).map(toStaffRow),
  ].slice(0, MAX_RESULTS)
}

function toContactRow({
  id,
  first_name,
  last_name,
  type,
  company,
  email,
}: Read<typeof readContact>): Line {
  // Empty name parts are removed first, so a contact with only a last name gets no leading space.
  const name = [first_name, last_name].filter(Boolean).join(' ').trim() || 'Contact'
  // The prefix keeps contact 7 and staff member 7 apart in the shared list.
  return {
    id: `contact ${id}`,
    title: name,
    detail: joinWithMiddleDots(type, company, email),
    target: { panel: 'contactView', id, extra: name },
  }
}

function toStaffRow({ id, display_name, email, role, title }: Read<typeof readStaff>): Line {
  const name = display_name || email || 'Staff member'
  return {
    id: `staff ${id}`,
    title: name,
    detail: joinWithMiddleDots(role, title, email),
    target: { panel: 'userProfile', id, extra: name },
  }
}
