import type { Page } from '../../kit/data/index.ts'
import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import { joinNameParts } from '../../lib/names.ts'
import {
  dictionary,
  flag,
  id,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  type Read,
} from '../../lib/read.ts'
import { formatDate } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

const listedFields = {
  id,
  first_name: text,
  last_name: text,
  email: text,
  phone: text,
  company: text,
  type: text,
  visibility: optional(oneOf('personal', 'company')),
  /** The user's relationship to the contact: "owner", "shared" or another value. */
  access_relationship: text,
  owner_name: text,
  can_edit: flag,
}

/** Reads the fields of a contact that are included in every list. Each of them can be empty. */
export const readListedContact = object(listedFields)

export type ListedContact = Read<typeof readListedContact>
export type Visibility = 'personal' | 'company'

const readLabelled = object({ label: text, value: text })

export type Labelled = Read<typeof readLabelled>

export const readContact = object({
  ...listedFields,
  job_title: text,
  additional_emails: list(readLabelled),
  additional_phones: list(readLabelled),
  status: text,
  /** How the contact was added. */
  source: text,
  notes: text,
  address_line1: text,
  address_line2: text,
  city: text,
  state: text,
  zip: text,
  country: text,
  last_contact_at: text,
  created_at: text,
})

export type Contact = Read<typeof readContact>

const readRelationship = object({
  company_id: id,
  company_name: text,
  role: text,
  handles: text,
})

export type CompanyRelationship = Read<typeof readRelationship>

const readLead = object({
  id,
  title: text,
  created_with_lead: flag,
  /** Saved research lists that contain the lead. */
  lists: list(object({ id, title: text })),
})

export type LinkedLead = Read<typeof readLead>

/** Reads the customer's service request through which the contact was created. */
const readOrigin = object({ id, subject: text, source: text })

export type OriginalRequest = Read<typeof readOrigin>

const readDetail = object({
  contact: readContact,
  can_edit: flag,
  can_manage_access: optional(flag),
  company_relationships: list(readRelationship),
  lead_sources: list(readLead),
  original_request: optional(readOrigin),
})

export type ContactDetail = Read<typeof readDetail>

export const CONTACT_SCOPES = [
  { value: 'all', label: 'All', count: 'total' },
  { value: 'mine', label: 'My Contacts', count: 'mine' },
  { value: 'company', label: 'Company', count: 'company' },
  { value: 'shared', label: 'Shared With Me', count: 'shared' },
  { value: 'staff', label: 'Staff', count: null },
] as const

type ContactScope = (typeof CONTACT_SCOPES)[number]['value']

export const CONTACT_TYPE_FILTERS = [
  { value: '', label: 'All contact types' },
  { value: 'client', label: 'Customers' },
  { value: 'lead', label: 'Leads' },
  { value: 'vendor', label: 'Vendors' },
  { value: 'partner', label: 'Partners' },
  { value: 'personal', label: 'Personal type' },
  { value: 'other', label: 'Other' },
]

/** Filters of the contact list. */
export interface ContactFilters {
  scope: ContactScope
  search: string
  type: string
}

export interface ContactPage extends Page {
  items: ListedContact[]
  total: number
  /** Number of contacts in each tab of the list, such as "mine" or "shared". */
  stats: Record<string, number>
}

const readStaffMember = object({
  id,
  display_name: text,
  title: text,
  company: text,
  role: text,
  email: text,
  work_phone: text,
})

export type StaffMember = Read<typeof readStaffMember>

export const request = createHttpClient({
  base: '/api/contacts',
  errorMessageSources: ['firstFieldError', 'error', 'message'],
  fallbackMessage: 'Contacts could not be loaded.',
})

const PER_PAGE = 25

const readList = object({
  data: list(readListedContact),
  meta: object({ has_more: flag, total: number, stats: dictionary(number) }),
})

export async function loadContacts(
  { scope, search, type }: ContactFilters,
  page: number,
  signal?: AbortSignal,
): Promise<ContactPage> {
  const { data: items, meta } = await request('/list', {
    query: { page, per_page: PER_PAGE, scope, search: search || null, type: type || null },
    signal,
    read: readList,
  })
  return { items, hasMore: meta.has_more, total: meta.total, stats: meta.stats }
}

export async function loadStaff(search: string, signal: AbortSignal): Promise<StaffMember[]> {
  const { staff } = await request('/staff', {
    query: { search: search || null },
    signal,
    read: object({ staff: list(readStaffMember) }),
    fallbackMessage: 'The staff directory could not be loaded.',
  })
  return staff
}

export const loadContact = (contactId: number, signal?: AbortSignal): Promise<ContactDetail> =>
  request(path`/${contactId}/full`, {
    signal,
    read: readDetail,
    fallbackMessage: 'Failed to load contact',
  })

export const deleteContact = (id: number) =>
  request(path`/${id}/archive-json`, {
    method: 'POST',
    treats404AsSuccess: true,
    ...getDefaultErrorMessageOptions('The contact could not be deleted.'),
  })

type Named = Pick<ListedContact, 'first_name' | 'last_name'>

/** Returns the full name of a contact, or an empty string if there is no usable one. */
export const contactName = ({ first_name, last_name }: Named): string =>
  joinNameParts(first_name, last_name)

/**
 * Returns the text that lists show as the name of a contact. Many contacts only have a company or
 * an email address.
 */
export const getContactDisplayName = (contact: ListedContact): string =>
  contactName(contact) || contact.company || contact.email || 'Contact'

/** Returns details of a contact that help to tell it apart from others with the same name. */
export const getEmailPhoneAndCompany = ({ email, phone, company }: ListedContact): string[] =>
  [email, phone, company].filter(Boolean)

/** Returns a short label that says who can see the contact. */
export function getAccessLabel({ visibility, access_relationship }: ListedContact): string {
  if (visibility === 'company') return 'Company'
  return access_relationship === 'shared' ? 'Shared with me' : 'Personal'
}

/** Returns the lines of a contact's postal address. Empty if only the country is known. */
export function getContactAddressLines(contact: Contact): string[] {
  const { address_line1, address_line2, city, state, zip, country } = contact
  if (!address_line1 && !city && !state && !zip) return []
  // "Port Alder, ME, 04101" or, without a state, "Port Alder 04101"
  const town = [city, state, zip].filter(Boolean).join(state ? ', ' : ' ')
  return [address_line1, address_line2, town, country].filter(Boolean)
}

export const getMailtoUrl = (address: string) => `mailto:${encodeURIComponent(address)}`

/**
 * Formats a date of a contact, such as "Mar 5, 2026". The service stores these dates in the
 * company's time zone, so they aren't converted.
 */
export const formatContactDate = (time: string): string => formatDate(time, { ifNoZone: 'local' })

/** Returns the label for the sender of a message in a service request, such as "Caller". */
export function getMessageSenderLabel(role: string, source: string): string {
  if (role === 'bot' || role === 'assistant') return 'Assistant'
  if (role === 'system') return 'System'
  return source === 'email' ? 'Sender' : 'Caller'
}
