import { toObjectOrEmpty, list } from '../../../lib/read.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { parseJsonList, readPerson, type Business, type Person } from '../records.ts'

/** A phone number or email address, with the sources where it was found. */
export interface ContactDetail {
  kind: 'phone' | 'email'
  /** The phone number or email address, spelled as in the first source. */
  value: string
  /** Normalized phone number or email address, which is the same for all spellings. */
  key: string
  /**
   * Name of the person to whom the phone number or email address belongs. Only set if they aren't
   * among the listed people.
   */
  label?: string
  sources?: string[]
}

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

/**
 * An entry in the service's lists of phone numbers and email addresses. Any field may be missing.
 */
interface ListedDetail {
  source?: unknown
  type?: unknown
  name?: unknown
  person_name?: unknown
  contact_name?: unknown
  apollo_id?: unknown
  linkedin?: unknown
  linkedin_url?: unknown
}

type Kind = ContactDetail['kind']

const LISTING_SOURCES = new Set([
  'google',
  'google_places',
  'organization',
  'company',
  'contact_page',
])
const PEOPLE_SOURCES = new Set(['team_page', 'apollo'])
const WEBSITE_SOURCES = new Set([
  'scraped',
  'website',
  'tel_link',
  'team_page',
  'about_page',
  'mailto',
])
const NUMBER_FIELDS = ['number', 'sanitized_number', 'raw_number', 'phone'] as const
const EMAIL_FIELDS = ['address', 'email'] as const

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
  const addDetails = (kind: Kind, values: readonly unknown[]) => {
    for (const value of values) addOrMergeContactDetail(details, createContactDetail(kind, value))
  }
  addDetails('email', [person.email, ...parseJsonList(person.lookup_emails)])
  addDetails('phone', [
    person.phone,
    ...parseJsonList(person.lookup_phones),
    person.telephone,
    person.direct_phone,
    person.mobile_phone,
    ...[...parseJsonList(person.phone_numbers), ...parseJsonList(person.phones)].map(
      getPhoneNumber,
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

const getPhoneNumber = (entry: unknown) => getFirstFilledFieldValue(entry, NUMBER_FIELDS)

/**
 * If `entry` is an object, returns the first of these fields that has a value. Otherwise, returns
 * `entry` itself.
 */
function getFirstFilledFieldValue(entry: unknown, fields: readonly string[]): unknown {
  if (typeof entry !== 'object' || entry === null) return entry
  return fields.map((field) => (entry as Record<string, unknown>)[field]).find(Boolean)
}

function assignContactDetailsToGroups(groups: ContactGroups, business: Business, kind: Kind): void {
  const isPhone = kind === 'phone'
  const primaryDetail = createContactDetail(kind, isPhone ? business.phone : business.email)
  const primaryPhoneOrEmailSource = (isPhone ? business.phone_source : business.email_source) ?? ''
  const listed = new Set<string>()
  const unassignedDetails: [ListedDetail, ContactDetail][] = []
  for (const entry of parseJsonList(isPhone ? business.all_phones : business.all_emails)) {
    const detail = createContactDetail(
      kind,
      getFirstFilledFieldValue(entry, isPhone ? NUMBER_FIELDS : EMAIL_FIELDS),
    )
    if (!detail) continue
    const listedDetail = (typeof entry === 'object' ? entry : {}) as ListedDetail
    detail.sources =
      typeof listedDetail.source === 'string' && listedDetail.source ? [listedDetail.source] : []
    listed.add(detail.key)
    const owner = findMatchingPerson(listedDetail, groups.people)
    if (owner) addOrMergeContactDetail(owner.details, detail)
    else unassignedDetails.push([listedDetail, detail])
  }
  for (const [facts, detail] of unassignedDetails)
    addDetailWithoutClearOwner(groups, facts, detail, primaryDetail?.key)
  if (primaryDetail)
    addPrimaryBusinessContactDetail(groups, primaryDetail, primaryPhoneOrEmailSource, listed)
}

/**
 * Adds a phone number or email address that doesn't clearly belong to a listed person. Its source
 * decides whether it's listed as a contact detail of the business itself.
 */
function addDetailWithoutClearOwner(
  groups: ContactGroups,
  listedDetail: ListedDetail,
  detail: ContactDetail,
  primaryKey: string | undefined,
): void {
  const name = getContactPersonName(listedDetail)
  if (name || listedDetail.apollo_id || listedDetail.linkedin || listedDetail.linkedin_url)
    return addOrMergeContactDetail(groups.other, name ? { ...detail, label: name } : detail)
  const [source = ''] = detail.sources ?? []
  const isOfPerson = PEOPLE_SOURCES.has(source) || listedDetail.type === 'staff'
  const isOfBusiness =
    LISTING_SOURCES.has(source) ||
    (source === 'apollo' && listedDetail.type === 'main') ||
    (!isOfPerson &&
      (listedDetail.type === 'business' ||
        listedDetail.type === 'company' ||
        detail.key === primaryKey))
  if (isOfBusiness) return addOrMergeContactDetail(groups.business, detail)
  const people = findPeopleWithContactDetail(groups, detail)
  for (const { details } of people) addOrMergeContactDetail(details, detail)
  if (people.length === 0 || source !== 'apollo') addOrMergeContactDetail(groups.other, detail)
}

/** Adds the main phone number or email address of the business. */
function addPrimaryBusinessContactDetail(
  groups: ContactGroups,
  detail: ContactDetail,
  source: string,
  listed: ReadonlySet<string>,
): void {
  const isOfListing = LISTING_SOURCES.has(source)
  const isAssigned = findPeopleWithContactDetail(groups, detail).length > 0
  if (!isOfListing && !WEBSITE_SOURCES.has(source) && (listed.has(detail.key) || isAssigned)) return
  const isOther = !isOfListing && (isAssigned || PEOPLE_SOURCES.has(source))
  addOrMergeContactDetail(isOther ? groups.other : groups.business, {
    ...detail,
    sources: source ? [source] : [],
  })
}

const findPeopleWithContactDetail = ({ people }: ContactGroups, { key }: ContactDetail) =>
  people.filter(({ details }) => details.some((known) => known.key === key))

/**
 * Returns the person to whom a phone number or email address belongs, or null if this isn't clear.
 * The same id or profile counts more than the same name.
 */
function findMatchingPerson(
  detailToMatch: ListedDetail,
  people: readonly PersonContacts[],
): PersonContacts | null {
  const id = getApolloId(detailToMatch)
  const profile = normalizeProfileUrl(detailToMatch.linkedin || detailToMatch.linkedin_url)
  const name = normalizePersonName(getContactPersonName(detailToMatch))
  const matches = people.map((entry) => {
    const { person } = entry
    const theirId = getApolloId(person)
    const theirProfile = normalizeProfileUrl(person.linkedin || person.linkedin_url)
    const areDifferentAndNotEmpty = (one: string, other: string) =>
      one !== '' && other !== '' && one !== other
    const areEqualAndNotEmpty = (one: string, other: string) => one !== '' && one === other
    return {
      entry,
      isNamed:
        name !== '' &&
        [person.name, ...parseJsonList(person.name_aliases)].some(
          (known) => normalizePersonName(known) === name,
        ),
      isOther:
        areDifferentAndNotEmpty(id, theirId) || areDifferentAndNotEmpty(profile, theirProfile),
      isStrong: areEqualAndNotEmpty(id, theirId) || areEqualAndNotEmpty(profile, theirProfile),
    }
  })
  const possibleMatches = matches.filter(({ isOther }) => !isOther)
  const strongMatches = possibleMatches.filter(({ isStrong }) => isStrong)
  const isNameClear = matches.filter(({ isNamed }) => isNamed).length === 1
  const nameMatches = isNameClear ? possibleMatches.filter(({ isNamed }) => isNamed) : []
  const candidates = strongMatches.length > 0 ? strongMatches : nameMatches
  return candidates.length === 1 ? candidates[0]!.entry : null
}

const getApolloId = ({ apollo_id: id }: Pick<ListedDetail, 'apollo_id'>): string =>
  typeof id === 'string' || typeof id === 'number' ? `${id}` : ''

const getContactPersonName = ({ name, person_name, contact_name }: ListedDetail): string => {
  const found = name || person_name || contact_name
  return typeof found === 'string' ? found.trim() : ''
}

export function createContactDetail(kind: Kind, value: unknown): ContactDetail | null {
  const text = typeof value === 'string' ? value.trim() : ''
  if (!text) return null
  const lower = text.toLowerCase()
  const normalized =
    kind === 'email'
      ? lower
      : lower.replaceAll(/[\s().-]/g, '').replace(/^\+?1(?=\d{10}(?:$|ext|x|#))/, '')
  return { kind, value: text, key: `${kind}|${normalized}` }
}

function addOrMergeContactDetail(details: ContactDetail[], detail: ContactDetail | null): void {
  if (!detail) return
  const existingDetail = details.find(
    ({ key, label }) => key === detail.key && (label ?? '') === (detail.label ?? ''),
  )
  // Add a copy, because the same contact detail may be added to several people, and merging
  // duplicates changes its `sources`.
  if (!existingDetail)
    details.push({ ...detail, ...(detail.sources && { sources: [...detail.sources] }) })
  else if (detail.sources)
    existingDetail.sources = [...new Set([...(existingDetail.sources ?? []), ...detail.sources])]
}

/**
 * Normalizes a name: "Dr. Ana Ruiz" and "ana ruíz, MD" have the same key. Returns an empty string
 * for a single word, which doesn't identify a person.
 */
export function normalizePersonName(value: unknown): string {
  if (typeof value !== 'string') return ''
  const name = value
    .toLowerCase()
    .normalize('NFD')
    .replaceAll(/[\u0300-\u036F.,]/g, '')
    .trim()
    .replace(/^dr\s+/, '')
    .replace(/(?:\s+(?:md|do|phd|dds|dmd|rn))+$/, '')
    .replaceAll(/\s+/g, ' ')
  return name.includes(' ') ? name : ''
}

/**
 * Normalizes the URL of a person's online profile for comparisons, so that all spellings have the
 * same key. Returns an empty string if the URL is invalid.
 */
export function normalizeProfileUrl(value: unknown): string {
  if (typeof value !== 'string' || !value) return ''
  const address = value.includes('://') ? value : `https://${value.replace(/^\/\//, '')}`
  if (!URL.canParse(address)) return ''
  const { protocol, host, pathname } = new URL(address)
  if (!/^https?:$/.test(protocol) || pathname.length < 2) return ''
  return `${host.replace(/^www\./, '')}${pathname.replace(/\/$/, '')}`.toLowerCase()
}

const SOURCES: Record<string, string> = {
  google_places: 'Google',
  tel_link: 'Website',
  mailto: 'Website',
}

export const getDataSourceName = (source: string): string => SOURCES[source] ?? titleCaseKey(source)
