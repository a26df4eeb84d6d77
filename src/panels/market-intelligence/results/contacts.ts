import { fieldsOf, list } from '../../../lib/read.ts'
import { titleCaseKey } from '../../../lib/text.ts'
import { listIn, readPerson, type Business, type Person } from '../records.ts'

/** A phone number or email address, with all sources where it was found. */
export interface ContactDetail {
  kind: 'phone' | 'email'
  /** The spelling that was found first. */
  value: string
  /** The same for all spellings. */
  key: string
  /** Name of the owner, if it isn't one of the listed people. */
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

/** What the service knows about a phone number or email address. */
interface Listed {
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

const OF_LISTING = new Set(['google', 'google_places', 'organization', 'company', 'contact_page'])
const OF_PEOPLE = new Set(['team_page', 'apollo'])
const OF_SITE = new Set(['scraped', 'website', 'tel_link', 'team_page', 'about_page', 'mailto'])
const NUMBERS = ['number', 'sanitized_number', 'raw_number', 'phone'] as const
const ADDRESSES = ['address', 'email'] as const

/**
 * Groups phone numbers and email addresses by owner: a person, the business, or others. They come
 * from many sources in different spellings, so duplicates are merged. With `fallback`, the primary
 * contact is listed as a person if no people are known.
 */
export function groupContacts(business: Business, fallback = true): ContactGroups {
  const known = fallback ? withFallback : withoutFallback
  const groups = known.get(business) ?? group(business, fallback)
  known.set(business, groups)
  return groups
}

/**
 * Cached, because businesses can have hundreds of people, who all re-render when one is selected.
 */
const withFallback = new WeakMap<Business, ContactGroups>()
const withoutFallback = new WeakMap<Business, ContactGroups>()

function group(business: Business, fallback: boolean): ContactGroups {
  const groups: ContactGroups = { people: peopleOf(business, fallback), business: [], other: [] }
  placeDetails(groups, business, 'phone')
  placeDetails(groups, business, 'email')
  const own = new Set(groups.business.map(({ key }) => key))
  groups.other = groups.other.filter(({ key, label }) => label || !own.has(key))
  return groups
}

function peopleOf(business: Business, fallback: boolean): PersonContacts[] {
  const known = list(readPerson)(listIn(business.team_members))
  const { primary_contact_name: name, primary_contact_title: title } = business
  const people =
    known.length === 0 && fallback && name ? [{ name, ...(title && { title }) }] : known
  return people.map((person) => ({ person, details: detailsOf(person) }))
}

function detailsOf(person: Person): ContactDetail[] {
  const details: ContactDetail[] = []
  const add = (kind: Kind, values: readonly unknown[]) => {
    for (const value of values) merge(details, detailOf(kind, value))
  }
  add('email', [person.email, ...listIn(person.lookup_emails)])
  add('phone', [
    person.phone,
    ...listIn(person.lookup_phones),
    person.telephone,
    person.direct_phone,
    person.mobile_phone,
    ...[...listIn(person.phone_numbers), ...listIn(person.phones)].map(numberOf),
  ])
  const { status, candidate } = person.apollo_review ?? {}
  if (status === 'accepted') {
    add(
      'phone',
      listIn(candidate?.phone_numbers).map((entry) => fieldsOf(entry)['number']),
    )
    add('email', [candidate?.email])
  }
  return details
}

const numberOf = (entry: unknown) => firstOf(entry, NUMBERS)

/**
 * Returns the value itself if it's a string, or else the first of these fields that has a value.
 */
function firstOf(entry: unknown, fields: readonly string[]): unknown {
  if (typeof entry !== 'object' || entry === null) return entry
  return fields.map((field) => (entry as Record<string, unknown>)[field]).find(Boolean)
}

function placeDetails(groups: ContactGroups, business: Business, kind: Kind): void {
  const isPhone = kind === 'phone'
  const main = detailOf(kind, isPhone ? business.phone : business.email)
  const mainSource = (isPhone ? business.phone_source : business.email_source) ?? ''
  const listed = new Set<string>()
  const left: [Listed, ContactDetail][] = []
  for (const entry of listIn(isPhone ? business.all_phones : business.all_emails)) {
    const detail = detailOf(kind, firstOf(entry, isPhone ? NUMBERS : ADDRESSES))
    if (!detail) continue
    const facts = (typeof entry === 'object' ? entry : {}) as Listed
    detail.sources = typeof facts.source === 'string' && facts.source ? [facts.source] : []
    listed.add(detail.key)
    const owner = ownerOf(facts, groups.people)
    if (owner) merge(owner.details, detail)
    else left.push([facts, detail])
  }
  for (const [facts, detail] of left) placeListed(groups, facts, detail, main?.key)
  if (main) placeMain(groups, main, mainSource, listed)
}

/** Adds a phone number or email address that couldn't be assigned to a person. */
function placeListed(
  groups: ContactGroups,
  facts: Listed,
  detail: ContactDetail,
  mainKey: string | undefined,
): void {
  const name = nameIn(facts)
  if (name || facts.apollo_id || facts.linkedin || facts.linkedin_url)
    return merge(groups.other, name ? { ...detail, label: name } : detail)
  const [source = ''] = detail.sources ?? []
  const isOfPerson = OF_PEOPLE.has(source) || facts.type === 'staff'
  const isOwn =
    OF_LISTING.has(source) ||
    (source === 'apollo' && facts.type === 'main') ||
    (!isOfPerson &&
      (facts.type === 'business' || facts.type === 'company' || detail.key === mainKey))
  if (isOwn) return merge(groups.business, detail)
  const holders = holdersOf(groups, detail)
  for (const { details } of holders) merge(details, detail)
  if (holders.length === 0 || source !== 'apollo') merge(groups.other, detail)
}

/** Adds the primary phone number or email address of the business. */
function placeMain(
  groups: ContactGroups,
  main: ContactDetail,
  source: string,
  listed: ReadonlySet<string>,
): void {
  const isOfListing = OF_LISTING.has(source)
  const isHeld = holdersOf(groups, main).length > 0
  if (!isOfListing && !OF_SITE.has(source) && (listed.has(main.key) || isHeld)) return
  const isOther = !isOfListing && (isHeld || OF_PEOPLE.has(source))
  merge(isOther ? groups.other : groups.business, { ...main, sources: source ? [source] : [] })
}

const holdersOf = ({ people }: ContactGroups, { key }: ContactDetail) =>
  people.filter(({ details }) => details.some((known) => known.key === key))

/**
 * Returns the person that a phone number or email address belongs to. The same id or profile has
 * priority over the same name. Names that several people share are ignored.
 */
function ownerOf(facts: Listed, people: readonly PersonContacts[]): PersonContacts | null {
  const id = idIn(facts)
  const profile = profileKey(facts.linkedin || facts.linkedin_url)
  const name = nameKey(nameIn(facts))
  const found = people.map((entry) => {
    const { person } = entry
    const theirId = idIn(person)
    const theirProfile = profileKey(person.linkedin || person.linkedin_url)
    const differs = (one: string, other: string) => one !== '' && other !== '' && one !== other
    const isSame = (one: string, other: string) => one !== '' && one === other
    return {
      entry,
      isNamed:
        name !== '' &&
        [person.name, ...listIn(person.name_aliases)].some((known) => nameKey(known) === name),
      isOther: differs(id, theirId) || differs(profile, theirProfile),
      isStrong: isSame(id, theirId) || isSame(profile, theirProfile),
    }
  })
  const possible = found.filter(({ isOther }) => !isOther)
  const strong = possible.filter(({ isStrong }) => isStrong)
  const isNameClear = found.filter(({ isNamed }) => isNamed).length === 1
  const named = isNameClear ? possible.filter(({ isNamed }) => isNamed) : []
  const candidates = strong.length > 0 ? strong : named
  return candidates.length === 1 ? candidates[0]!.entry : null
}

const idIn = ({ apollo_id: id }: Pick<Listed, 'apollo_id'>): string =>
  typeof id === 'string' || typeof id === 'number' ? `${id}` : ''

const nameIn = ({ name, person_name, contact_name }: Listed): string => {
  const found = name || person_name || contact_name
  return typeof found === 'string' ? found.trim() : ''
}

export function detailOf(kind: Kind, value: unknown): ContactDetail | null {
  const text = typeof value === 'string' ? value.trim() : ''
  if (!text) return null
  const lower = text.toLowerCase()
  const normal =
    kind === 'email'
      ? lower
      : lower.replaceAll(/[\s().-]/g, '').replace(/^\+?1(?=\d{10}(?:$|ext|x|#))/, '')
  return { kind, value: text, key: `${kind}|${normal}` }
}

function merge(details: ContactDetail[], detail: ContactDetail | null): void {
  if (!detail) return
  const known = details.find(
    ({ key, label }) => key === detail.key && (label ?? '') === (detail.label ?? ''),
  )
  // Copy it, because several people can have the same phone number or email address.
  if (!known) details.push({ ...detail, ...(detail.sources && { sources: [...detail.sources] }) })
  else if (detail.sources)
    known.sources = [...new Set([...(known.sources ?? []), ...detail.sources])]
}

/**
 * Returns the same key for "Dr. Ana Ruiz" and "ana ruíz, MD". A single word doesn't identify a
 * person and has no key.
 */
export function nameKey(value: unknown): string {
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

/** Returns the same key for all spellings of a profile's address. */
export function profileKey(value: unknown): string {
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

export const sourceName = (source: string): string => SOURCES[source] ?? titleCaseKey(source)
