import type { Page } from '../../kit/data/index.ts'
import { createClient, saying } from '../../lib/http.ts'
import { joinNames } from '../../lib/names.ts'
import { formatDate, parseServiceTime } from '../../lib/time.ts'
import { path } from '../../lib/urls.ts'

/** What the service has of somebody in every list. Nobody has all of it. */
export interface ListedContact {
  id: number
  first_name?: string | null
  last_name?: string | null
  email?: string | null
  phone?: string | null
  company?: string | null
  type?: string | null
  visibility?: Visibility
  /** What the user has to do with it: "owner", "shared" or something else. */
  access_relationship?: string | null
  owner_name?: string | null
  can_edit?: boolean
}

export type Visibility = 'personal' | 'company'

export interface Contact extends ListedContact {
  job_title?: string | null
  additional_emails?: Labelled[] | null
  additional_phones?: Labelled[] | null
  status?: string | null
  /** How it came in. */
  source?: string | null
  notes?: string | null
  address_line1?: string | null
  address_line2?: string | null
  city?: string | null
  state?: string | null
  zip?: string | null
  country?: string | null
  last_contact_at?: string | null
  created_at?: string | null
}

export interface Labelled {
  label: string
  value: string
}

export interface ContactDetail {
  contact: Contact
  can_edit?: boolean
  can_manage_access?: boolean
  company_relationships?: CompanyRelationship[]
  lead_sources?: LinkedLead[]
  original_request?: OriginalRequest | null
}

export interface CompanyRelationship {
  company_id: number
  company_name: string
  role?: string | null
  handles?: string | null
}

export interface LinkedLead {
  id: number
  title: string
  created_with_lead?: boolean
  /** The saved research lists that it stands in. */
  lists?: { id: number; title?: string | null }[]
}

/** The service request that a contact came from. */
export interface OriginalRequest {
  id: number
  subject?: string | null
  source?: string | null
}

export const CONTACT_SCOPES = [
  { value: 'all', label: 'All', count: 'total' },
  { value: 'mine', label: 'My Contacts', count: 'mine' },
  { value: 'company', label: 'Company', count: 'company' },
  { value: 'shared', label: 'Shared With Me', count: 'shared' },
  { value: 'staff', label: 'Staff', count: null },
] as const

export type ContactScope = (typeof CONTACT_SCOPES)[number]['value']

export const CONTACT_TYPE_FILTERS = [
  { value: '', label: 'All contact types' },
  { value: 'client', label: 'Customers' },
  { value: 'lead', label: 'Leads' },
  { value: 'vendor', label: 'Vendors' },
  { value: 'partner', label: 'Partners' },
  { value: 'personal', label: 'Personal type' },
  { value: 'other', label: 'Other' },
]

/** What a list of contacts is asked for. */
export interface ContactFilters {
  scope: ContactScope
  search: string
  type: string
}

export interface ContactPage extends Page {
  items: ListedContact[]
  total: number
  /** How many there are in each scope. */
  stats: Partial<Record<string, number>>
}

export interface StaffMember {
  id: number
  display_name: string
  title?: string | null
  company?: string | null
  role?: string | null
  email?: string | null
  work_phone?: string | null
}

export const request = createClient({
  base: '/api/contacts',
  errors: ['fields', 'error', 'message'],
  fallback: 'Contacts could not be loaded.',
})

const PER_PAGE = 25

export async function loadContacts(
  { scope, search, type }: ContactFilters,
  page: number,
  signal?: AbortSignal,
): Promise<ContactPage> {
  const { data = [], meta = {} } = await request<ContactListReply>('/list', {
    query: { page, per_page: PER_PAGE, scope, search: search || null, type: type || null },
    signal,
  })
  const { has_more: hasMore = false, total = 0, stats = {} } = meta
  return { items: data, hasMore, total, stats }
}

interface ContactListReply {
  data?: ListedContact[]
  meta?: { has_more?: boolean; total?: number; stats?: ContactPage['stats'] }
}

export async function loadStaff(search: string, signal: AbortSignal): Promise<StaffMember[]> {
  const { staff = [] } = await request<{ staff?: StaffMember[] }>('/staff', {
    query: { search: search || null },
    signal,
    fallback: 'The staff directory could not be loaded.',
  })
  return staff
}

export const loadContact = (id: number, signal?: AbortSignal): Promise<ContactDetail> =>
  request<ContactDetail>(path`/${id}/full`, { signal, fallback: 'Failed to load contact' })

export const deleteContact = (id: number) =>
  request(path`/${id}/archive-json`, {
    method: 'POST',
    ...saying('The contact could not be deleted.'),
  })

type Named = Pick<ListedContact, 'first_name' | 'last_name'>

/** Empty for somebody without a usable name. */
export const contactName = ({ first_name, last_name }: Named): string =>
  joinNames(first_name, last_name)

/** What a list calls somebody: many have only a company or an address. */
export const contactTitle = (contact: ListedContact): string =>
  contactName(contact) || contact.company || contact.email || 'Contact'

/** Who can see it, in two or three words. */
export function accessLabel({ visibility, access_relationship }: ListedContact): string {
  if (visibility === 'company') return 'Company'
  return access_relationship === 'shared' ? 'Shared with me' : 'Personal'
}

/** The lines of a postal address; none where only a country is known. */
export function addressLines(contact: Contact): string[] {
  const { address_line1, address_line2, city, state, zip, country } = contact
  if (!address_line1 && !city && !state && !zip) return []
  const town = [city, state, zip].filter(Boolean).join(state ? ', ' : ' ')
  return [address_line1, address_line2, town, country].flatMap((line) => line || [])
}

export const mailLink = (address: string) => `mailto:${encodeURIComponent(address)}`

/** Phones dial digits, not brackets. */
export const phoneLink = (number: string) => `tel:${number.replaceAll(/[^\d+]/g, '')}`

/** "Mar 5, 2025": the service writes these in the company's own time. */
export function contactDate(time: string | null | undefined): string | null {
  const date = parseServiceTime(time, { bare: 'local' })
  return date && formatDate(date, { month: 'short', day: 'numeric', year: 'numeric' })
}

/** Who said it, in the transcript of a request. */
export function speakerOf(role: string, source: string | null | undefined): string {
  if (role === 'bot' || role === 'assistant') return 'Assistant'
  if (role === 'system') return 'System'
  return source === 'email' ? 'Sender' : 'Caller'
}
