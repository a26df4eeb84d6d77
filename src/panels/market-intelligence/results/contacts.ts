import { toObjectOrEmpty, list } from '../../../lib/read.ts'
import { parseJsonList, readPerson, type Business, type Person } from '../records.ts'
import {
  addOrMergeContactDetail,
  createContactDetail,
  type ContactDetail,
  type ContactKind,
} from './contactDetail.ts'
import {
  findMatchingPerson,
  getContactPersonName,
  type ContactListEntry,
} from './findMatchingPerson.ts'

export interface PersonContacts {
  person: Person
  details: ContactDetail[]
}

export interface ContactGroups {
  people: PersonContacts[]
  /** Contact details of the business itself. */
  business: ContactDetail[]
  other: ContactDetail[]
}

/** Sources that describe the business itself. */
const LISTING_SOURCES = new Set([
  'google',
  'google_places',
  'organization',
  'company',
  'contact_page',
])
/** Sources that list the people of a business. */
const PEOPLE_SOURCES = new Set(['team_page', 'apollo'])
/** Pages and links on the website of a business. */
const WEBSITE_SOURCES = new Set([
  'scraped',
  'website',
  'tel_link',
  'team_page',
  'about_page',
  'mailto',
])

/**
 * Names of the fields of a business that contain phone numbers or email addresses. `valuesInEntry`
 * are fields of the entries in `list`, of which the first that has a value is used.
 */
const FIELDS = {
  phone: {
    primary: 'phone',
    primarySource: 'phone_source',
    list: 'all_phones',
    valuesInEntry: ['number', 'sanitized_number', 'raw_number', 'phone'],
  },
  email: {
    primary: 'email',
    primarySource: 'email_source',
    list: 'all_emails',
    valuesInEntry: ['address', 'email'],
  },
} as const

/**
 * Groups the phone numbers and email addresses of a business by owner: a person, the business
 * itself, or others. Duplicates from several sources are merged. With `fallsBackToPrimaryContact`,
 * the primary contact is listed as a person if no people are known.
 */
export function groupBusinessContacts(
  business: Business,
  fallsBackToPrimaryContact = true,
): ContactGroups {
  const cache = fallsBackToPrimaryContact ? cacheWithFallback : cacheWithoutFallback
  const groups = cache.get(business) ?? createContactGroups(business, fallsBackToPrimaryContact)
  cache.set(business, groups)
  return groups
}

/**
 * Caches the grouped contact details of each business, because it can have hundreds of people, and
 * selecting one of them re-renders all.
 */
const cacheWithFallback = new WeakMap<Business, ContactGroups>()
const cacheWithoutFallback = new WeakMap<Business, ContactGroups>()

function createContactGroups(
  business: Business,
  fallsBackToPrimaryContact: boolean,
): ContactGroups {
  const groups: ContactGroups = {
    people: getPeopleWithContactDetails(business, fallsBackToPrimaryContact),
    business: [],
    other: [],
  }
  assignContactDetailsToGroups(groups, business, 'phone')
  assignContactDetailsToGroups(groups, business, 'email')
  // Details without a label aren't repeated if they are also details of the business.
  const businessKeys = new Set(groups.business.map(({ key }) => key))
  groups.other = groups.other.filter(({ key, label }) => label || !businessKeys.has(key))
  return groups
}

function getPeopleWithContactDetails(
  business: Business,
  fallsBackToPrimaryContact: boolean,
): PersonContacts[] {
  const teamMembers = list(readPerson)(parseJsonList(business.team_members))
  const { primary_contact_name: name, primary_contact_title: title } = business
  const people =
    teamMembers.length === 0 && fallsBackToPrimaryContact && name
      ? [{ name, ...(title && { title }) }]
      : teamMembers
  return people.map((person) => ({ person, details: getPersonContactDetails(person) }))
}

function getPersonContactDetails(person: Person): ContactDetail[] {
  const details: ContactDetail[] = []
  const addDetails = (kind: ContactKind, values: readonly unknown[]) => {
    for (const value of values) addOrMergeContactDetail(details, createContactDetail(kind, value))
  }
  addDetails('email', [person.email, ...parseJsonList(person.lookup_emails)])
  addDetails('phone', [
    person.phone,
    ...parseJsonList(person.lookup_phones),
    person.telephone,
    person.direct_phone,
    person.mobile_phone,
    ...[...parseJsonList(person.phone_numbers), ...parseJsonList(person.phones)].map((entry) =>
      getValueOfEntry('phone', entry),
    ),
  ])
  const { status, candidate } = person.apollo_review ?? {}
  if (status === 'accepted') {
    addDetails(
      'phone',
      parseJsonList(candidate?.phone_numbers).map((entry) => toObjectOrEmpty(entry)['number']),
    )
    addDetails('email', [candidate?.email])
  }
  return details
}

/** Returns the phone number or email address in a list entry, which is an object or a text. */
function getValueOfEntry(kind: ContactKind, entry: unknown): unknown {
  if (typeof entry !== 'object' || entry === null) return entry
  const fields = entry as Record<string, unknown>
  return FIELDS[kind].valuesInEntry.map((name) => fields[name]).find(Boolean)
}

function assignContactDetailsToGroups(
  groups: ContactGroups,
  business: Business,
  kind: ContactKind,
): void {
  const fields = FIELDS[kind]
  const primaryDetail = createContactDetail(kind, business[fields.primary])
  const listedDetails = getListedDetails(business, kind)
  const unassignedDetails: ListedContactDetail[] = []
  for (const listed of listedDetails) {
    const owner = findMatchingPerson(listed.entry, groups.people)
    if (owner) addOrMergeContactDetail(owner.details, listed.detail)
    else unassignedDetails.push(listed)
  }
  // These come last, because they are matched with details that people already have.
  for (const listed of unassignedDetails)
    addDetailWithoutClearOwner(groups, listed, listed.detail.key === primaryDetail?.key)
  if (!primaryDetail) return
  const isListed = listedDetails.some(({ detail }) => detail.key === primaryDetail.key)
  addPrimaryDetail(groups, primaryDetail, business[fields.primarySource] ?? '', isListed)
}

interface ListedContactDetail {
  /** The entry of the service's list, which may say to whom the detail belongs. */
  entry: ContactListEntry
  source: string
  detail: ContactDetail
}

const getListedDetails = (business: Business, kind: ContactKind): ListedContactDetail[] =>
  parseJsonList(business[FIELDS[kind].list]).flatMap((listEntry) => {
    const detail = createContactDetail(kind, getValueOfEntry(kind, listEntry))
    if (!detail) return []
    const entry = (typeof listEntry === 'object' ? listEntry : {}) as ContactListEntry
    const source = typeof entry.source === 'string' ? entry.source : ''
    return [{ entry, source, detail: { ...detail, sources: source ? [source] : [] } }]
  })

/** Adds a phone number or email address that doesn't clearly belong to a listed person. */
function addDetailWithoutClearOwner(
  groups: ContactGroups,
  { entry, source, detail }: ListedContactDetail,
  isPrimary: boolean,
): void {
  const name = getContactPersonName(entry)
  const isForSpecificPerson = name || entry.apollo_id || entry.linkedin || entry.linkedin_url
  if (isForSpecificPerson)
    return addOrMergeContactDetail(groups.other, name ? { ...detail, label: name } : detail)
  if (isDetailOfBusiness(entry, source, isPrimary))
    return addOrMergeContactDetail(groups.business, detail)
  const people = findPeopleWithContactDetail(groups, detail)
  for (const { details } of people) addOrMergeContactDetail(details, detail)
  const isOnlyForPeople = source === 'apollo' && people.length > 0
  if (!isOnlyForPeople) addOrMergeContactDetail(groups.other, detail)
}

function isDetailOfBusiness(
  { type }: ContactListEntry,
  source: string,
  isPrimary: boolean,
): boolean {
  if (LISTING_SOURCES.has(source)) return true
  if (source === 'apollo' && type === 'main') return true
  if (PEOPLE_SOURCES.has(source) || type === 'staff') return false
  return type === 'business' || type === 'company' || isPrimary
}

/** Adds the main phone number or email address of the business. */
function addPrimaryDetail(
  groups: ContactGroups,
  primaryDetail: ContactDetail,
  source: string,
  isListed: boolean,
): void {
  const detail = { ...primaryDetail, sources: source ? [source] : [] }
  if (LISTING_SOURCES.has(source)) return addOrMergeContactDetail(groups.business, detail)
  const isOfPerson = findPeopleWithContactDetail(groups, detail).length > 0
  // Unless it comes from the website, don't repeat a detail that has already been assigned.
  if (!WEBSITE_SOURCES.has(source) && (isListed || isOfPerson)) return
  const isOther = isOfPerson || PEOPLE_SOURCES.has(source)
  addOrMergeContactDetail(isOther ? groups.other : groups.business, detail)
}

const findPeopleWithContactDetail = ({ people }: ContactGroups, { key }: ContactDetail) =>
  people.filter(({ details }) => details.some((detail) => detail.key === key))
