import { list } from '../../../lib/read.ts'
import { parseJsonList, readPerson, type Business, type Person } from '../records.ts'
import {
  addDetailWithoutClearOwner,
  addPrimaryDetail,
  type ListedContactDetail,
} from './assignContactDetail.ts'
import {
  addOrMergeContactDetail,
  type ContactGroups,
  type ContactKind,
  type PersonContacts,
} from './contactDetail.ts'
import { findMatchingPerson } from './findMatchingPerson.ts'
import {
  getListedDetails,
  getPersonContactDetails,
  getPrimaryDetail,
} from './readContactDetails.ts'

const NO_PEOPLE: readonly PersonContacts[] = []

/**
 * Caches the grouped contact details of each business, because it can have hundreds of people, and
 * selecting one of them re-renders all.
 */
const cachedGroups = new WeakMap<Business, ContactGroups>()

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

/**
 * Returns the people who are known to work at a business. Doesn't include the primary contact, which
 * `groupBusinessContacts` lists if no people are known.
 */
export function getTeamMembersWithContacts(business: Business): readonly PersonContacts[] {
  const { people, hasTeamMembers } = groupBusinessContacts(business)
  return hasTeamMembers ? people : NO_PEOPLE
}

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
  const { primaryDetail, primarySource } = getPrimaryDetail(business, kind)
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
  const isAlreadyAdded = listedDetails.some(({ detail }) => detail.key === primaryDetail.key)
  addPrimaryDetail(groups, primaryDetail, primarySource, isAlreadyAdded)
}
