import { flag, id, list, object, text, type Read } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { requestCompanies } from '../companyRequests.ts'

const readChoice = object({ id, name: text, email: text })

/** A person who can be linked to the company. */
export type ContactChoice = Read<typeof readChoice>

const readChoices = object({
  /**
   * Whether this is the account's own company. If so, only its employees can be linked to it. For
   * all other companies, the user can link contacts.
   */
  internal: flag,
  choices: list(readChoice),
})

export const NEW_LINK = {
  selectedContact: null as ContactChoice | null,
  /** Whether to create a new contact instead of linking the `selectedContact`. */
  isNew: false,
  first_name: '',
  last_name: '',
  email: '',
  phone: '',
  role: '',
  handles: '',
}
export type ContactLink = typeof NEW_LINK

export const loadContactChoices = (companyId: number, search: string, signal?: AbortSignal) =>
  requestCompanies(path`/api/companies/${companyId}/contact-choices`, {
    query: { search },
    errorMessageSources: ['message'],
    fallbackMessage: 'Contacts could not be loaded.',
    read: readChoices,
    signal,
  })

const idempotentRequest = createIdempotentClient(requestCompanies, 'request_id')

export function linkContactToCompany(companyId: number, link: ContactLink) {
  const { selectedContact, isNew, first_name, last_name, email, phone, role, handles } = link
  const body = {
    ...(isNew
      ? { new_contact: { first_name, last_name, email, phone } }
      : { source_id: selectedContact?.id }),
    role,
    handles,
  }
  return idempotentRequest.create(path`/api/companies/${companyId}/contact-links`, {
    json: body,
    errorMessageSources: ['message'],
    fallbackMessage: 'Could not link this contact.',
  })
}
