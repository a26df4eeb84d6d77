import { patchLatestRecord } from '../../../kit/data/patchLatestRecord.ts'
import { getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import { id, list, object, text } from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import { loadContact, request, type Contact, type Labelled, type Visibility } from '../contacts.ts'

/** Values of the contact form. */
export interface ContactDraft {
  first_name: string
  last_name: string
  email: string
  phone: string
  additional_emails: Labelled[]
  additional_phones: Labelled[]
  company: string
  /** Id of the company to which the contact is linked when it is saved. */
  connect_company_id: number | null
  job_title: string
  type: string
  status: string
  visibility: Visibility
  notes: string
  address_line1: string
  address_line2: string
  city: string
  state: string
  zip: string
  country: string
}

export const EMPTY_CONTACT: ContactDraft = {
  first_name: '',
  last_name: '',
  email: '',
  phone: '',
  additional_emails: [],
  additional_phones: [],
  company: '',
  connect_company_id: null,
  job_title: '',
  type: 'client',
  status: 'active',
  visibility: 'personal',
  notes: '',
  address_line1: '',
  address_line2: '',
  city: '',
  state: '',
  zip: '',
  country: '',
}

export const CONTACT_TYPE_OPTIONS = [
  { value: 'client', label: 'Client' },
  { value: 'lead', label: 'Lead' },
  { value: 'vendor', label: 'Vendor' },
  { value: 'partner', label: 'Partner' },
  { value: 'personal', label: 'Personal' },
  { value: 'other', label: 'Other' },
]

export const CONTACT_STATUS_OPTIONS = [
  { value: 'active', label: 'Active' },
  { value: 'inactive', label: 'Inactive' },
]

const ADDRESS_FIELDS = [
  'address_line1',
  'address_line2',
  'city',
  'state',
  'zip',
  'country',
] as const

export const hasAddress = (draft: ContactDraft) => ADDRESS_FIELDS.some((field) => draft[field])

/**
 * Returns the values of the contact form for a saved contact. Missing fields have the defaults of a
 * new contact.
 */
export function toContactDraft(contact: Contact): ContactDraft {
  const entries = Object.keys(EMPTY_CONTACT).map((name) => [
    name,
    contact[name as keyof Contact] || EMPTY_CONTACT[name as keyof ContactDraft],
  ])
  return { ...(Object.fromEntries(entries) as ContactDraft), connect_company_id: null }
}

/**
 * Returns the request body for saving a contact. Texts are trimmed, and empty ones are sent as
 * null.
 */
export function getContactRequestBody(draft: ContactDraft, personalOnly: boolean): object {
  const { connect_company_id, additional_emails, additional_phones, ...fields } = draft
  const texts = Object.entries(fields).map(([name, text]) => [name, text.trim() || null])
  return {
    ...Object.fromEntries(texts),
    additional_emails: trimAndRemoveEmptyRows(additional_emails),
    additional_phones: trimAndRemoveEmptyRows(additional_phones),
    visibility: personalOnly ? 'personal' : draft.visibility,
    ...(connect_company_id !== null && { connect_company_id }),
  }
}

const trimAndRemoveEmptyRows = (rows: readonly Labelled[]) =>
  rows.flatMap(({ label, value }) => (value.trim() ? { label, value: value.trim() } : []))

const idempotentRequest = createIdempotentClient(request)
const SAVE_ERROR = getDefaultErrorMessageOptions('Save failed')

export async function createContact(draft: ContactDraft, personalOnly: boolean): Promise<number> {
  const json = getContactRequestBody(draft, personalOnly)
  const read = object({ contact_id: id })
  return (await idempotentRequest.create('/create', { json, read, ...SAVE_ERROR })).contact_id
}

/**
 * Saves the changed fields of a contact. Calls `checkNotes` with the latest notes before they are
 * overwritten, so that it can stop the save by throwing an error.
 */
export function saveContact(
  contactId: number,
  changes: Partial<ContactDraft>,
  personalOnly: boolean,
  checkNotes: (latestNotes: string) => void,
): Promise<ContactDraft> {
  const loadLatestDraft = async () => {
    const latest = toContactDraft((await loadContact(contactId)).contact)
    if (changes.notes !== undefined) checkNotes(latest.notes)
    return latest
  }
  const saveWholeDraft = async (draft: ContactDraft) => {
    const json = getContactRequestBody(draft, personalOnly)
    await request(path`/${contactId}/save-json`, { method: 'POST', json, ...SAVE_ERROR })
    return draft
  }
  return patchLatestRecord({ loadLatest: loadLatestDraft, changes, save: saveWholeDraft })
}

const readCompanyOption = object({ id, company_name: text })

export async function loadCompanyOptions(search: string, signal: AbortSignal) {
  const { companies } = await request('/company-options', {
    query: { search },
    read: object({ companies: list(readCompanyOption) }),
    signal,
    errorMessageSources: ['message'],
    ...getDefaultErrorMessageOptions('Could not load companies.'),
  })
  return companies
}
