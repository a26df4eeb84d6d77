import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { readAnyValue, flag, number, partialRecord, text, type Read } from '../../../lib/read.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import { isWebAddress } from '../../../lib/urls.ts'
import { parseJsonList, type Person, type ProviderReview } from '../records.ts'
import type { PersonContacts } from '../results/contactDetail.ts'

export const getPersonKey = ({ apollo_id, linkedin, name }: Person): string =>
  apollo_id || linkedin || name || ''

export const MAX_LOOKUPS = 10

/** A way to look up the contact details of people, for example with or without phone numbers. */
export interface ContactLookupOption {
  label: string
  phones?: boolean
  /** Whether to also ask other data providers, which charge separately. */
  broader?: boolean
  /** Whether to look up the contact details again even if there is already a result. */
  recheck?: boolean
}

export const CONTACT_LOOKUP_OPTIONS: readonly ContactLookupOption[] = [
  { label: 'Check email' },
  { label: 'Email + phone', phones: true },
  { label: 'Recheck email', recheck: true },
  { label: 'Broader lookup', broader: true, recheck: true },
]

const CREDITS = { email: 1, withPhone: 9 }

/**
 * Returns the question that the user has to confirm before contact details are looked up. It
 * mentions the cost.
 */
export function getContactLookupConfirmationText(
  count: number,
  { phones, broader, recheck }: ContactLookupOption,
): string {
  const credits = count * (phones ? CREDITS.withPhone : CREDITS.email)
  return [
    `Check ${formatCountWithNoun(count, 'selected contact')}${phones ? ' including phone numbers' : ''}?`,
    broader
      ? 'Broader search uses extra data providers. Their charges vary and may apply even when no details are found.'
      : `This requests up to approximately ${credits} Apollo provider credits.`,
    `${
      broader
        ? 'This sends a new request to the provider, even if a check is already complete.'
        : recheck
          ? 'You chose to recheck: this submits a new provider request.'
          : 'Completed checks are reused.'
    } Pending phone results arrive in the background. No uncertain request is automatically repeated.`,
  ].join('\n\n')
}

export const readContactLookupResponse = partialRecord({ provider_called: flag, status: text })
export type ContactLookupResponse = Read<typeof readContactLookupResponse>

interface ContactLookupCallbacks {
  send: (body: object) => Promise<ContactLookupResponse>
  /** Shows how many people have been looked up, and finally a summary. */
  showProgress: (text: string, isError?: boolean) => void
  /** Shows the status of a single person. Null removes it. */
  showResult: (person: Person, text: string | null, isError?: boolean) => void
  onLookedUp: (person: Person) => void
  /** Returns whether the panel was closed. The lookup of contact details then stops. */
  isClosed: () => boolean
}

/** Looks up the contact details of one person after the other, and stops at the first failure. */
export async function lookUpContactDetails(
  people: readonly Person[],
  option: ContactLookupOption,
  { send, showProgress, showResult, onLookedUp, isClosed }: ContactLookupCallbacks,
): Promise<void> {
  const answers: ContactLookupResponse[] = []
  for (const person of people) {
    if (isClosed()) return
    const { name = 'this person' } = person
    showProgress(`Checking ${name} · ${answers.length + 1} of ${people.length}…`)
    showResult(person, 'Checking contact details…')
    try {
      answers.push(await send(buildContactLookupRequestBody(person, option)))
    } catch (failure) {
      showResult(person, getErrorMessage(failure), true)
      return showProgress(
        `${answers.length} of ${people.length} processed. Stopped at ${name}. See their result for details.`,
        true,
      )
    }
    showResult(person, null)
    onLookedUp(person)
  }
  showProgress(summarizeContactLookups(answers))
}

export function buildContactLookupRequestBody(
  person: Person,
  { phones, broader, recheck }: ContactLookupOption,
) {
  const [first_name = '', ...otherNames] = (person.name ?? '').trim().split(/\s+/)
  return {
    first_name,
    last_name: otherNames.join(' '),
    apollo_id: person.apollo_id ?? '',
    linkedin_url: person.linkedin || person.linkedin_url || '',
    reveal_phone: phones ?? false,
    waterfall: broader ?? false,
    recheck: recheck ?? false,
  }
}

function summarizeContactLookups(answers: readonly ContactLookupResponse[]): string {
  const countAnswers = (matches: (answer: ContactLookupResponse) => boolean) =>
    answers.filter(matches).length
  const savedCount = countAnswers(({ provider_called }) => provider_called === false)
  if (savedCount === answers.length)
    return `Showing saved lookup results for ${formatCountWithNoun(savedCount, 'person', 'people')}. No new lookup was submitted.`
  const reviewCount = countAnswers(({ status }) => status === 'needs_review')
  const noMatchCount = countAnswers(({ status }) => status === 'no_match')
  return [
    `${formatCountWithNoun(answers.length, 'contact check')} processed${savedCount ? ` (${savedCount} saved)` : ''}.`,
    reviewCount && `${reviewCount} need review.`,
    noMatchCount && `${noMatchCount} without a provider match.`,
  ]
    .filter(Boolean)
    .join(' ')
}

export const readPeopleSearch = partialRecord({
  page: number,
  has_more: flag,
  people: readAnyValue,
  added_count: number,
  message: text,
})
export type FoundPeople = Read<typeof readPeopleSearch>

/** Summarizes the result of a search for people who work at a business. */
export function summarizePeopleSearch({ people, added_count, message }: FoundPeople): string {
  if (typeof added_count === 'number' && message) return message
  if (!Array.isArray(people)) return 'People search finished.'
  return people.length > 0
    ? `Search returned ${formatCountWithNoun(people.length, 'profile')}. Existing matches are kept in this research list.`
    : 'No matching people returned on this page. Your existing people remain in the list.'
}

/**
 * Returns whether there is anything to display about the match that a data provider has found for a
 * person. With any other status, there is nothing to show.
 */
export const shouldShowMatchReview = (
  review: ProviderReview | null | undefined,
): review is ProviderReview =>
  ['low_confidence', 'needs_review', 'no_match', 'accepted'].includes(review?.status ?? '')

/**
 * Returns whether the user still has to confirm the match. Like `getEmailLookupStatus`, this includes
 * statuses that the app doesn't know, although it can't show their match.
 */
export const needsMatchReview = (review: ProviderReview | null | undefined): boolean =>
  Boolean(review) && review?.status !== 'accepted' && review?.status !== 'no_match'

/**
 * Returns the status of the email lookup for a person without an email address, such as "Contact
 * lookup pending".
 */
export function getEmailLookupStatus(person: Person): string {
  const { apollo_review: review } = person
  if (review?.status === 'no_match') return 'No additional match from the provider'
  if (person.apollo_async_pending) return 'Contact lookup pending'
  if (person.apollo_email_checked_at) return 'Email checked · unavailable'
  if (review?.status === 'accepted') return 'Match accepted'
  return review ? 'Possible match · needs review' : 'Email not checked'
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
