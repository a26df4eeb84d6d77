import { parseJsonList, type Person } from '../records.ts'

/**
 * An entry in the service's lists of phone numbers and email addresses. Any field may be missing.
 */
export interface ContactListEntry {
  source?: unknown
  type?: unknown
  name?: unknown
  person_name?: unknown
  contact_name?: unknown
  apollo_id?: unknown
  linkedin?: unknown
  linkedin_url?: unknown
}

/**
 * Returns the person to whom a phone number or email address belongs. Returns null if no one
 * matches, and also if several people do, because it's then unclear who is meant. The same id or
 * profile counts more than the same name.
 */
export function findMatchingPerson<Candidate extends { person: Person }>(
  listEntry: ContactListEntry,
  people: readonly Candidate[],
): Candidate | null {
  const identity = getIdAndProfile(listEntry)
  const comparisons = people.map((candidate) => ({
    candidate,
    result: compareIdsAndProfiles(identity, getIdAndProfile(candidate.person)),
  }))
  const identityMatches = comparisons.filter(({ result }) => result === 'same')
  if (identityMatches.length > 0)
    return identityMatches.length === 1 ? identityMatches[0]!.candidate : null

  const name = normalizePersonName(getContactPersonName(listEntry))
  const nameMatches = comparisons.filter(({ candidate }) => hasName(candidate.person, name))
  const [nameMatch] = nameMatches
  if (!nameMatch || nameMatches.length > 1) return null
  // Someone with the same name, but another id or profile, is a different person.
  return nameMatch.result === 'different' ? null : nameMatch.candidate
}

/** Fields that identify a person better than a name does. Empty if unknown. */
interface IdAndProfile {
  id: string
  profile: string
}

const getIdAndProfile = ({
  apollo_id,
  linkedin,
  linkedin_url,
}: ContactListEntry | Person): IdAndProfile => ({
  id: typeof apollo_id === 'string' || typeof apollo_id === 'number' ? `${apollo_id}` : '',
  profile: normalizeProfileUrl(linkedin || linkedin_url),
})

function compareIdsAndProfiles(
  one: IdAndProfile,
  other: IdAndProfile,
): 'same' | 'different' | 'unknown' {
  const comparableFields = (['id', 'profile'] as const).filter(
    (field) => one[field] && other[field],
  )
  if (comparableFields.length === 0) return 'unknown'
  return comparableFields.every((field) => one[field] === other[field]) ? 'same' : 'different'
}

const hasName = (person: Person, normalizedName: string): boolean =>
  normalizedName !== '' &&
  [person.name, ...parseJsonList(person.name_aliases)].some(
    (name) => normalizePersonName(name) === normalizedName,
  )

export const getContactPersonName = ({
  name,
  person_name,
  contact_name,
}: ContactListEntry): string => {
  const found = name || person_name || contact_name
  return typeof found === 'string' ? found.trim() : ''
}

/**
 * Normalizes a name: "Dr. Ana Ruiz" and "ana ruíz, MD" both become "ana ruiz". Returns an empty
 * string for a single word, which doesn't identify a person.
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
 * Normalizes the URL of a person's online profile for comparisons, so that all spellings
 * become the same text. Returns an empty string if the URL is invalid.
 */
export function normalizeProfileUrl(value: unknown): string {
  if (typeof value !== 'string' || !value) return ''
  const address = value.includes('://') ? value : `https://${value.replace(/^\/\//, '')}`
  if (!URL.canParse(address)) return ''
  const { protocol, host, pathname } = new URL(address)
  if (!/^https?:$/.test(protocol) || pathname.length < 2) return ''
  return `${host.replace(/^www\./, '')}${pathname.replace(/\/$/, '')}`.toLowerCase()
}
