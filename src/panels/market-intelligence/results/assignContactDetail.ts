import { addOrMergeContactDetail, type ContactDetail, type ContactGroups } from './contactDetail.ts'
import { getContactPersonName, type ContactListEntry } from './findMatchingPerson.ts'

// These rules decide where a phone number or email address is listed if it doesn't clearly belong
// to one of the known people: with the business, with people, or under "other".

/**
 * Where a detail was found:
 *
 * - `business-entry`: an entry or page that describes the business itself.
 * - `people-directory`: a directory of people and the companies they work for.
 * - `team-page`: the page on the website of the business that lists its people.
 * - `website`: any other page or link on the website of the business.
 */
type SourceType = 'business-entry' | 'people-directory' | 'team-page' | 'website'

const SOURCE_TYPES = new Map<unknown, SourceType>([
  ['google', 'business-entry'],
  ['google_places', 'business-entry'],
  ['organization', 'business-entry'],
  ['company', 'business-entry'],
  ['contact_page', 'business-entry'],
  ['apollo', 'people-directory'],
  ['team_page', 'team-page'],
  ['scraped', 'website'],
  ['website', 'website'],
  ['tel_link', 'website'],
  ['about_page', 'website'],
  ['mailto', 'website'],
])

/** A detail from one of the lists that the service has collected for a business. */
export interface ListedContactDetail {
  /** The entry of the service's list, which may say to whom the detail belongs. */
  entry: ContactListEntry
  detail: ContactDetail
}

/** Adds a listed detail that can't be assigned to exactly one of the known people. */
export function addDetailWithoutClearOwner(
  groups: ContactGroups,
  { entry, detail }: ListedContactDetail,
  isPrimary: boolean,
): void {
  // The entry may name a person who isn't among the known people, or who matches several of them.
  const personName = getContactPersonName(entry)
  const identifiesPerson = personName || entry.apollo_id || entry.linkedin || entry.linkedin_url
  if (identifiesPerson)
    return addOrMergeContactDetail(groups.other, personName ? { ...detail, personName } : detail)

  if (isDetailOfBusiness(entry, isPrimary)) return addOrMergeContactDetail(groups.business, detail)

  // The same detail may already be known from several people who share it.
  const people = findPeopleWithContactDetail(groups, detail)
  for (const { details } of people) addOrMergeContactDetail(details, detail)

  const isFromDirectory = SOURCE_TYPES.get(entry.source) === 'people-directory'
  const isOnlyForPeople = people.length > 0 && isFromDirectory
  if (!isOnlyForPeople) addOrMergeContactDetail(groups.other, detail)
}

function isDetailOfBusiness({ source, type }: ContactListEntry, isPrimary: boolean): boolean {
  switch (SOURCE_TYPES.get(source)) {
    case 'business-entry':
      return true
    case 'people-directory':
      // The directory also contains the main number of a company.
      return type === 'main'
    case 'team-page':
      return false
    default:
      return type === 'business' || type === 'company' || (isPrimary && type !== 'staff')
  }
}

/**
 * Adds the primary phone number or email address of a business. `isAlreadyAdded` is true if it was
 * also in a list, whose details were added to the groups before.
 */
export function addPrimaryDetail(
  groups: ContactGroups,
  primaryDetail: ContactDetail,
  source: string,
  isAlreadyAdded: boolean,
): void {
  const isKnownFromPerson = findPeopleWithContactDetail(groups, primaryDetail).length > 0
  const group = chooseGroupForPrimaryDetail(source, isKnownFromPerson, isAlreadyAdded)
  if (!group) return
  addOrMergeContactDetail(groups[group], { ...primaryDetail, sources: source ? [source] : [] })
}

/** Returns null if the detail is already displayed and shouldn't be repeated. */
function chooseGroupForPrimaryDetail(
  source: string,
  isKnownFromPerson: boolean,
  isAlreadyAdded: boolean,
): 'business' | 'other' | null {
  const isAlreadyDisplayed = isAlreadyAdded || isKnownFromPerson
  switch (SOURCE_TYPES.get(source)) {
    case 'business-entry':
      return 'business'
    case 'people-directory':
      return isAlreadyDisplayed ? null : 'other'
    // Details from the website of the business are always listed outside the people, too. Those that
    // may belong to a person must not look like details of the business.
    case 'team-page':
      return 'other'
    case 'website':
      return isKnownFromPerson ? 'other' : 'business'
    default:
      return isAlreadyDisplayed ? null : 'business'
  }
}

const findPeopleWithContactDetail = ({ people }: ContactGroups, { key }: ContactDetail) =>
  people.filter(({ details }) => details.some((detail) => detail.key === key))
