import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { flag, partialObject, text, type Read } from '../../../lib/read.ts'
import { formatCountWithNoun } from '../../../lib/text.ts'
import type { Person } from '../records.ts'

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
  option: ContactLookupOption,
): string {
  const { phones, broader } = option
  const credits = count * (phones ? CREDITS.withPhone : CREDITS.email)
  const question = `Check ${formatCountWithNoun(count, 'selected contact')}${phones ? ' including phone numbers' : ''}?`
  const cost = broader
    ? 'Broader search uses extra data providers. Their charges vary and may apply even when no details are found.'
    : `This requests up to approximately ${credits} Apollo provider credits.`
  return [
    question,
    cost,
    `${getRepeatNotice(option)} Pending phone results arrive in the background. No uncertain request is automatically repeated.`,
  ].join('\n\n')
}

/** Says whether a person is looked up again if there is already a result. */
function getRepeatNotice({ broader, recheck }: ContactLookupOption): string {
  if (broader)
    return 'This sends a new request to the provider, even if a check is already complete.'
  if (recheck) return 'You chose to recheck: this submits a new provider request.'
  return 'Completed checks are reused.'
}

export const readContactLookupResponse = partialObject({ provider_called: flag, status: text })
export type ContactLookupResponse = Read<typeof readContactLookupResponse>

interface MessageOptions {
  isError: boolean
}

interface ContactLookupCallbacks {
  send: (body: object) => Promise<ContactLookupResponse>
  /** Shows how many people have been looked up, and finally a summary. */
  showProgress: (text: string, options?: MessageOptions) => void
  /** Shows the status of a single person. Null removes it. */
  showPersonStatus: (person: Person, text: string | null, options?: MessageOptions) => void
  onLookedUp: (person: Person) => void
  /** Returns whether the panel was closed. The lookup of contact details then stops. */
  isClosed: () => boolean
}

/** Looks up the contact details of one person after the other, and stops at the first failure. */
export async function lookUpContactDetails(
  people: readonly Person[],
  option: ContactLookupOption,
  { send, showProgress, showPersonStatus, onLookedUp, isClosed }: ContactLookupCallbacks,
): Promise<void> {
  const answers: ContactLookupResponse[] = []
  for (const person of people) {
    if (isClosed()) return
    const { name = 'this person' } = person
    showProgress(`Checking ${name} · ${answers.length + 1} of ${people.length}…`)
    showPersonStatus(person, 'Checking contact details…')
    try {
      answers.push(await send(buildContactLookupRequestBody(person, option)))
    } catch (failure) {
      showPersonStatus(person, getErrorMessage(failure), { isError: true })
      return showProgress(
        `${answers.length} of ${people.length} processed. Stopped at ${name}. See their result for details.`,
        { isError: true },
      )
    }
    showPersonStatus(person, null)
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
  // For these people, the service has returned an earlier result instead of asking the provider.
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
