import { toObjectOrEmpty, list } from '../../../lib/read.ts'
import { parseJsonList, readPerson, type Business, type Person } from '../records.ts'
import {
  addDetailWithoutClearOwner,
  addPrimaryDetail,
  type ListedContactDetail,
} from './assignContactDetail.ts'
import {
  addOrMergeContactDetail,
  createContactDetail,
  type ContactDetail,
  type ContactGroups,
  type ContactKind,
  type PersonContacts,
} from './contactDetail.ts'
import { findMatchingPerson, type ContactListEntry } from './findMatchingPerson.ts'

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
 * itself, or others. Duplicates from several sources are merged. If no people are known, the
 * primary contact is listed as a person.
 */
export function groupBusinessContacts(business: Business): ContactGroups {
  const groups = cachedGroups.get(business) ?? createContactGroups(business)
  cachedGroups.set(business, groups)
  return groups
}

/** Returns the people who are known to work at a business, without the fallback described above. */
export function getTeamMembersWithContacts(business: Business): readonly PersonContacts[] {
  const { people, hasTeamMembers } = groupBusinessContacts(business)
  return hasTeamMembers ? people : NO_PEOPLE
}

const NO_PEOPLE: readonly PersonContacts[] = []

/**
 * Caches the grouped contact details of each business, because it can have hundreds of people, and
 * selecting one of them re-renders all.
 */
const cachedGroups = new WeakMap<Business, ContactGroups>()

function createContactGroups(business: Business): ContactGroups {
  const teamMembers = list(readPerson)(parseJsonList(business.team_members))
  const hasTeamMembers = teamMembers.length > 0
  const people = hasTeamMembers ? teamMembers : getPrimaryContact(business)
  const groups: ContactGroups = {
    people: people.map((person) => ({ person, details: getPersonContactDetails(person) })),
    hasTeamMembers,
    business: [],
    other: [],
  }
  assignContactDetailsToGroups(groups, business, 'phone')
  assignContactDetailsToGroups(groups, business, 'email')
  // Details without a person's name aren't repeated if they are also details of the business.
  const businessKeys = new Set(groups.business.map(({ key }) => key))
  groups.other = groups.other.filter(({ key, personName }) => personName || !businessKeys.has(key))
  return groups
}

/** Returns a list with the primary contact of the business, or an empty list if there is none. */
function getPrimaryContact({
  primary_contact_name: name,
  primary_contact_title: title,
}: Business): Person[] {
  return name ? [{ name, ...(title && { title }) }] : []
}

function getPersonContactDetails(person: Person): ContactDetail[] {
  const details: ContactDetail[] = []
  const addDetails = (kind: ContactKind, values: readonly unknown[]) => {
    for (const value of values) addOrMergeContactDetail(details, createContactDetail(kind, value))
  }
  addDetails('email', [person.email, ...parseJsonList(person.lookup_emails)])
  addDetails('phone', getPhoneNumbersOfPerson(person))
  // The match that a data provider has found for the person, if the user has accepted it.
  const { status, candidate } = person.apollo_review ?? {}
  if (status === 'accepted') {
    // Unlike in the lists of a person, the number is always in the field `number`.
    addDetails(
      'phone',
      parseJsonList(candidate?.phone_numbers).map((entry) => toObjectOrEmpty(entry)['number']),
    )
    addDetails('email', [candidate?.email])
  }
  return details
}

/**
 * Returns the phone numbers of a person. Some fields are a number, and others a list of entries.
 */
function getPhoneNumbersOfPerson(person: Person): unknown[] {
  const listEntries = [...parseJsonList(person.phone_numbers), ...parseJsonList(person.phones)]
  return [
    person.phone,
    ...parseJsonList(person.lookup_phones),
    person.telephone,
    person.direct_phone,
    person.mobile_phone,
    ...listEntries.map((entry) => getValueOfEntry('phone', entry)),
  ]
}

/** Returns the phone number or email address in a list entry, which is an object or a text. */
function getValueOfEntry(kind: ContactKind, entry: unknown): unknown {
  if (typeof entry !== 'object' || entry === null) return entry
  const fields = entry as Record<string, unknown>
  return FIELDS[kind].valuesInEntry.map((name) => fields[name]).find(Boolean)
}

/**
 * Adds the phone numbers or email addresses of a business to the groups. The order matters, because
 * each step looks at the details that the previous ones have added:
 *
 * 1. Listed details of a known person are added to this person.
 * 2. All other listed details are added to the business, to "other", or to the people who already
 *    have the same detail.
 * 3. The primary phone number or email address is added to the business or to "other", unless it's
 *    already displayed.
 */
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

  for (const listed of unassignedDetails) {
    const isPrimary = listed.detail.key === primaryDetail?.key
    addDetailWithoutClearOwner(groups, listed, isPrimary)
  }

  if (!primaryDetail) return
  const isListed = listedDetails.some(({ detail }) => detail.key === primaryDetail.key)
  addPrimaryDetail(groups, primaryDetail, business[fields.primarySource] ?? '', isListed)
}

const getListedDetails = (business: Business, kind: ContactKind): ListedContactDetail[] =>
  parseJsonList(business[FIELDS[kind].list]).flatMap((listEntry) => {
    const detail = createContactDetail(kind, getValueOfEntry(kind, listEntry))
    if (!detail) return []
    // An entry that is only a text doesn't say to whom the detail belongs.
    const entry = (typeof listEntry === 'object' ? listEntry : {}) as ContactListEntry
    const source = typeof entry.source === 'string' ? entry.source : ''
    return [{ entry, source, detail: { ...detail, sources: source ? [source] : [] } }]
  })
