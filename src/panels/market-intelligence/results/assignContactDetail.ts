import { addOrMergeContactDetail, type ContactDetail, type ContactGroups } from './contactDetail.ts'
import { getContactPersonName, type ContactListEntry } from './findMatchingPerson.ts'

// These rules decide where a phone number or email address is listed if it doesn't clearly belong
// to one of the known people: with the business, with people, or under "other".

/** Sources that describe the business itself. */
const LISTING_SOURCES = new Set([
  'google',
  'google_places',
  'organization',
  'company',
  'contact_page',
])
/** A directory of people and the companies they work for. */
const PEOPLE_DIRECTORY = 'apollo'
/** Sources that list the people of a business. */
const PEOPLE_SOURCES = new Set(['team_page', PEOPLE_DIRECTORY])
/** Pages and links on the website of a business. The team page is one of them, and lists people. */
const WEBSITE_SOURCES = new Set([
  'scraped',
  'website',
  'tel_link',
  'team_page',
  'about_page',
  'mailto',
])

/** A detail from one of the lists that the service has collected for a business. */
export interface ListedContactDetail {
  /** The entry of the service's list, which may say to whom the detail belongs. */
  entry: ContactListEntry
  source: string
  detail: ContactDetail
}

/** Adds a listed detail that can't be assigned to exactly one of the known people. */
export function addDetailWithoutClearOwner(
  groups: ContactGroups,
  { entry, source, detail }: ListedContactDetail,
  isPrimary: boolean,
): void {
  // The entry may name a person who isn't among the known people, or who matches several of them.
  const personName = getContactPersonName(entry)
  const identifiesPerson = personName || entry.apollo_id || entry.linkedin || entry.linkedin_url
  if (identifiesPerson)
    return addOrMergeContactDetail(groups.other, personName ? { ...detail, personName } : detail)

  if (isDetailOfBusiness(entry, source, isPrimary))
    return addOrMergeContactDetail(groups.business, detail)

  // The same detail may already be known from several people who share it.
  const people = findPeopleWithContactDetail(groups, detail)
  for (const { details } of people) addOrMergeContactDetail(details, detail)

  const isOnlyForPeople = people.length > 0 && source === PEOPLE_DIRECTORY
  if (!isOnlyForPeople) addOrMergeContactDetail(groups.other, detail)
}

function isDetailOfBusiness(
  { type }: ContactListEntry,
  source: string,
  isPrimary: boolean,
): boolean {
  if (LISTING_SOURCES.has(source)) return true
  // The directory of people also contains the main number of their company.
  if (source === PEOPLE_DIRECTORY && type === 'main') return true
  if (PEOPLE_SOURCES.has(source) || type === 'staff') return false
  return type === 'business' || type === 'company' || isPrimary
}

/**
 * Adds the primary phone number or email address of a business. `isListed` is true if it was also
 * in a list, and has therefore already been added to a group.
 */
export function addPrimaryDetail(
  groups: ContactGroups,
  primaryDetail: ContactDetail,
  source: string,
  isListed: boolean,
): void {
  const isKnownFromPerson = findPeopleWithContactDetail(groups, primaryDetail).length > 0
  const group = chooseGroupForPrimaryDetail(source, isKnownFromPerson, isListed)
  if (!group) return
  addOrMergeContactDetail(groups[group], { ...primaryDetail, sources: source ? [source] : [] })
}

/** Returns null if the detail is already displayed and shouldn't be repeated. */
function chooseGroupForPrimaryDetail(
  source: string,
  isKnownFromPerson: boolean,
  isListed: boolean,
): 'business' | 'other' | null {
  if (LISTING_SOURCES.has(source)) return 'business'

  // Details from the website of the business are always listed outside the people, too.
  const isAlreadyDisplayed = isListed || isKnownFromPerson
  if (isAlreadyDisplayed && !WEBSITE_SOURCES.has(source)) return null

  // A detail that may belong to a person must not look like one of the business.
  const mayBelongToPerson = isKnownFromPerson || PEOPLE_SOURCES.has(source)
  return mayBelongToPerson ? 'other' : 'business'
}

const findPeopleWithContactDetail = ({ people }: ContactGroups, { key }: ContactDetail) =>
  people.filter(({ details }) => details.some((detail) => detail.key === key))
