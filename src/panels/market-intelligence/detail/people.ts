import { isWebAddress } from '../../../lib/urls.ts'
import { parseJsonList, type Person, type ProviderMatch } from '../records.ts'
import type { PersonContacts } from '../results/contactDetail.ts'

export const getPersonKey = ({ apollo_id, linkedin, name }: Person): string =>
  apollo_id || linkedin || name || ''

/**
 * Returns whether the user still has to confirm the match that a data provider has found for a
 * person. This is also the case if its status is unknown.
 */
export const isMatchUnconfirmed = (match: ProviderMatch | null | undefined): boolean =>
  Boolean(match) && match?.status !== 'accepted' && match?.status !== 'no_match'

/** Returns whether there is anything to display about the match. Its status must be known. */
export const canShowMatch = (match: ProviderMatch | null | undefined): match is ProviderMatch =>
  ['needs_review', 'low_confidence', 'accepted', 'no_match'].includes(match?.status ?? '')

/**
 * Returns the status of the email lookup for a person without an email address, such as "Contact
 * lookup pending".
 */
export function getEmailLookupStatus(person: Person): string {
  const { apollo_review: match } = person
  if (match?.status === 'no_match') return 'No additional match from the provider'
  if (person.apollo_async_pending) return 'Contact lookup pending'
  if (person.apollo_email_checked_at) return 'Email checked · unavailable'
  if (match?.status === 'accepted') return 'Match accepted'
  return isMatchUnconfirmed(match) ? 'Possible match · needs review' : 'Email not checked'
}

export function getPhoneLookupStatus({ person, details }: PersonContacts): string | null {
  const { apollo_phone_checked_at: checked, apollo_phone_status: status } = person
  if (!checked) return null
  const hasPhone = details.some(({ kind }) => kind === 'phone')
  if (status === 'found' && !hasPhone)
    return 'Phone checked · found, but this saved result does not identify the number'
  return `Phone checked · ${status === 'not_available' ? 'unavailable' : status || 'completed'}`
}

export const getSourceUrls = (person: Person): string[] => [
  ...new Set(
    [
      ...parseJsonList(person.source_urls),
      person.source_url,
      person.linkedin_url,
      person.linkedin,
    ].filter(isWebAddress),
  ),
]

/** Removes sentences from a provider's message that are only useful for its support. */
export const removeSupportHints = (text: string): string =>
  text.startsWith('The provider could not find the original request.')
    ? 'The provider could not retrieve the remaining contact details.'
    : text.replace(
        / Existing details are preserved\. No replacement lookup was submitted\.(?: Contact support with reference [\da-f-]+\.)?$/i,
        '',
      )
