/*
 * Offers the people who can be linked to a company and stores the link that the user fills in. A
 * link either refers to an existing person by `source_id` or carries the details of a new contact.
 */
import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { askCompanies } from '../company.ts'

/** Somebody who may be linked to the company. */
export interface ContactChoice {
  id: number
  name: string
  email?: string | null
}

interface ContactChoices {
  /** The account's own company links its staff, any other one contacts. */
  internal: boolean
  choices: ContactChoice[]
}

export const NEW_LINK = {
  source: null as ContactChoice | null,
  isNew: false,
  first_name: '',
  last_name: '',
  email: '',
  phone: '',
  role: '',
  handles: '',
}
export type ContactLink = typeof NEW_LINK

export async function loadContactChoices(
  companyId: number,
  search: string,
  signal?: AbortSignal,
): Promise<ContactChoices> {
  const answer = await askCompanies<Partial<ContactChoices>>(
    path`/api/companies/${companyId}/contact-choices`,
    {
      query: { search },
      errors: ['message'],
      fallback: 'Contacts could not be loaded.',
      signal,
    },
  )
  // Fills the gaps of a partial answer: without `internal` it's false, and without choices the
  // list is empty.
  return { internal: Boolean(answer.internal), choices: answer.choices ?? [] }
}

const once = createOnce(askCompanies, 'request_id')

export function linkContact(companyId: number, link: ContactLink) {
  const { source, isNew, first_name, last_name, email, phone, role, handles } = link
  // `isNew` alone decides what is sent. When it's set, a `source` that is still selected is
  // ignored; otherwise the typed name, email and phone are left out.
  const body = {
    ...(isNew
      ? { new_contact: { first_name, last_name, email, phone } }
      : { source_id: source?.id }),
    role,
    handles,
  }
  return once(path`/api/companies/${companyId}/contact-links`, {
    json: body,
    errors: ['message'],
    fallback: 'Could not link this contact.',
  })
}
