import { toObjectOrEmpty } from '../../../lib/read.ts'
import { parseJsonList, type Business, type Person } from '../records.ts'
import type { ListedContactDetail } from './assignContactDetail.ts'
import {
  addOrMergeContactDetail,
  createContactDetail,
  type ContactDetail,
  type ContactKind,
} from './contactDetail.ts'
import type { ContactListEntry } from './findMatchingPerson.ts'

// The service stores phone numbers and email addresses in many fields, depending on their source.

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

/** Returns the main phone number or email address of a business. */
export function getPrimaryDetail(business: Business, kind: ContactKind) {
  const { primary, primarySource } = FIELDS[kind]
  return {
    primaryDetail: createContactDetail(kind, business[primary]),
    primarySource: business[primarySource] ?? '',
  }
}

/**
 * Returns the phone numbers or email addresses that the service has collected for a business. They
 * can include the main one.
 */
export const getListedDetails = (business: Business, kind: ContactKind): ListedContactDetail[] =>
  parseJsonList(business[FIELDS[kind].list]).flatMap((entryOrText) => {
    const detail = createContactDetail(kind, getPhoneOrEmail(kind, entryOrText))
    if (!detail) return []
    // Empty if the list only contains a text, which doesn't say to whom the detail belongs.
    const entry: ContactListEntry = toObjectOrEmpty(entryOrText)
    const sources = typeof entry.source === 'string' && entry.source ? [entry.source] : []
    return [{ entry, detail: { ...detail, sources } }]
  })

/** Returns the phone number or email address in a list entry, which is an object or only a text. */
function getPhoneOrEmail(kind: ContactKind, entryOrText: unknown): unknown {
  if (typeof entryOrText !== 'object' || entryOrText === null) return entryOrText
  const entry = entryOrText as Record<string, unknown>
  return FIELDS[kind].valuesInEntry.map((name) => entry[name]).find(Boolean)
}

/** Returns the phone numbers and email addresses in the record of a person. */
export function getPersonContactDetails(person: Person): ContactDetail[] {
  const details: ContactDetail[] = []
  const addDetails = (kind: ContactKind, values: readonly unknown[]) => {
    for (const value of values) {
      const detail = createContactDetail(kind, value)
      if (detail) addOrMergeContactDetail(details, detail)
    }
  }
  addDetails('email', [person.email, ...parseJsonList(person.lookup_emails)])
  addDetails('phone', getPhoneNumbersOfPerson(person))
  // The match that a data provider has found for the person, if the user has accepted it.
  const { status, candidate } = person.apollo_review ?? {}
  if (status === 'accepted') {
    // Entries of this list always have the number in the field `number`, so `getPhoneOrEmail` isn't
    // needed.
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
    ...listEntries.map((entry) => getPhoneOrEmail('phone', entry)),
  ]
}
