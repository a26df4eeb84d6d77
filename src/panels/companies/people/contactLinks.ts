import { createRetryIds, isUnanswered } from '../../../lib/retryIds.ts'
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
  return { internal: Boolean(answer.internal), choices: answer.choices ?? [] }
}

const retryIds = createRetryIds({ keepAfter: isUnanswered })

export function linkContact(companyId: number, link: ContactLink) {
  const { source, isNew, first_name, last_name, email, phone, role, handles } = link
  const body = {
    ...(isNew
      ? { new_contact: { first_name, last_name, email, phone } }
      : { source_id: source?.id }),
    role,
    handles,
  }
  return retryIds.send(`link ${companyId}`, body, (request_id) =>
    askCompanies(path`/api/companies/${companyId}/contact-links`, {
      method: 'POST',
      json: { ...body, request_id },
      errors: ['message'],
      fallback: 'Could not link this contact.',
    }),
  )
}
