import type { Person } from '../records.ts'

export type ContactKind = 'phone' | 'email'

/** A phone number or email address, with the sources where it was found. */
export interface ContactDetail {
  kind: ContactKind
  /** The phone number or email address, spelled as in the first source. */
  value: string
  /** Normalized phone number or email address, which is the same for all spellings. */
  key: string
  /**
   * Name of the person to whom the phone number or email address belongs. Only set if they aren't
   * among the listed people.
   */
  personName?: string
  sources?: string[]
}

export interface PersonContacts {
  person: Person
  details: ContactDetail[]
}

export interface ContactGroups {
  people: PersonContacts[]
  /**
   * Whether `people` are known to work at the business. Otherwise, they only include its primary
   * contact, if it has one.
   */
  hasTeamMembers: boolean
  /** Contact details of the business itself. */
  business: ContactDetail[]
  other: ContactDetail[]
}

/** Returns null if `value` isn't a text or is empty. */
export function createContactDetail(kind: ContactKind, value: unknown): ContactDetail | null {
  const text = typeof value === 'string' ? value.trim() : ''
  if (!text) return null
  const lowerCaseText = text.toLowerCase()
  const normalizedText = kind === 'email' ? lowerCaseText : normalizePhoneNumber(lowerCaseText)
  return { kind, value: text, key: `${kind}|${normalizedText}` }
}

/** Removes spaces, punctuation, and the country code of the United States. Keeps extensions. */
const normalizePhoneNumber = (lowerCaseText: string): string =>
  lowerCaseText.replaceAll(/[\s().-]/g, '').replace(/^\+?1(?=\d{10}(?:$|ext|x|#))/, '')

/** Adds a contact detail to `details`. If the list already contains it, only adds its sources. */
export function addOrMergeContactDetail(details: ContactDetail[], detail: ContactDetail): void {
  const existingDetail = details.find(
    ({ key, personName }) => key === detail.key && (personName ?? '') === (detail.personName ?? ''),
  )
  // Add a copy, because the same contact detail may be added to several people, and merging
  // duplicates changes its `sources`.
  if (!existingDetail)
    details.push({ ...detail, ...(detail.sources && { sources: [...detail.sources] }) })
  else if (detail.sources)
    existingDetail.sources = [...new Set([...(existingDetail.sources ?? []), ...detail.sources])]
}
