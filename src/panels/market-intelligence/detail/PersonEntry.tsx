import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Section } from '../../../kit/ui/index.ts'
import { record, text } from '../../../lib/read.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { ProviderReview } from '../records.ts'
import { write } from '../requests.ts'
import { ContactLinks } from '../results/ContactLinks.tsx'
import type { PersonContacts } from '../results/contacts.ts'
import { WebLink } from '../results/WebLink.tsx'
import {
  removeSupportHints,
  getEmailLookupStatus,
  shouldShowMatchReview,
  getPersonKey,
  getPhoneLookupStatus,
  getSourceUrls,
} from './people.ts'
import { ProviderContactMatch } from './ProviderContactMatch.tsx'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import type { BusinessState } from './useBusinessActions.ts'

interface PersonEntryProps {
  state: BusinessState
  entry: PersonContacts
  isSelected: boolean
  isLimitReached: boolean
  onToggle: () => void
  onSave: () => void
}

/** A person of a business, with their contact details and a checkbox. */
export function PersonEntry({
  state,
  entry,
  isSelected,
  isLimitReached,
  onToggle,
  onSave,
}: PersonEntryProps) {
  const { person, details } = entry
  const { busy } = state.runner
  const messageKey = `person:${getPersonKey(person)}`
  const review = person.apollo_review
  const needsMatchReview = review && review.status !== 'accepted' && review.status !== 'no_match'
  const statusTexts = [
    !details.some(({ kind }) => kind === 'email') && getEmailLookupStatus(person),
    getPhoneLookupStatus(entry),
  ]
  return (
    <li>
      <input
        type="checkbox"
        aria-label={`Select ${person.name ?? 'person'}`}
        checked={isSelected}
        disabled={busy || isLimitReached || Boolean(person.apollo_async_pending)}
        onChange={onToggle}
      />
      <div>
        <b>{person.name}</b>
        {person.title && <small>{person.title}</small>}
        <ContactLinks details={details} />
        <small>{statusTexts.filter(Boolean).join(' · ')}</small>
        <Badge>{person.source === 'apollo' ? 'Apollo' : 'Website'}</Badge>
        <ActionResultMessage runner={state.runner} messageKey={messageKey} />
        {hasPersonDetails(person) && (
          <Section
            title={needsMatchReview ? 'Review possible match' : 'Contact details & sources'}
            isSecondary
            isTitleForAssistant={false}
            className="qv-phone-disclosure"
          >
            <PersonDetails state={state} person={person} messageKey={messageKey} onSave={onSave} />
          </Section>
        )}
      </div>
    </li>
  )
}

const hasPersonDetails = (person: PersonContacts['person']) =>
  Boolean(person.apollo_lookup_attention) ||
  shouldShowMatchReview(person.apollo_review) ||
  person.match_confidence !== undefined ||
  getSourceUrls(person).length > 0

interface PersonDetailsProps extends Pick<PersonEntryProps, 'state' | 'onSave'> {
  person: PersonContacts['person']
  messageKey: string
}

function PersonDetails({ state, person, messageKey, onSave }: PersonDetailsProps) {
  const { apollo_review: review, apollo_lookup_attention: attention } = person
  const acceptActionName = `accept:${getPersonKey(person)}`
  return (
    <div className="qv-market-person-more">
      {attention && !review?.error && (
        <AnimatedDetails>
          <summary>Contact check needs attention</summary>
          <p>{removeSupportHints(attention)}</p>
        </AnimatedDetails>
      )}
      {shouldShowMatchReview(review) && (
        <ProviderContactMatch
          review={review}
          saveLabel={state.isPhone ? 'Save to Contacts…' : 'Save / review updates'}
          disabled={state.runner.busy}
          accepting={state.runner.doing === acceptActionName}
          onAccept={() => void acceptContactMatch(state, acceptActionName, messageKey, review)}
          onSave={onSave}
        />
      )}
      <p className="qv-market-links">
        {person.match_confidence !== undefined && (
          <small>Provider match: {person.match_confidence}</small>
        )}
        {getSourceUrls(person).map((address) => (
          <WebLink key={address} to={address}>
            Website source
          </WebLink>
        ))}
      </p>
    </div>
  )
}

/**
 * Accepts the match that a data provider has found for a person. If this fails, the list is
 * reloaded, too, to show the current status of the match.
 */
const acceptContactMatch = (
  state: BusinessState,
  actionName: string,
  messageKey: string,
  review: ProviderReview,
) =>
  state.runner.run(actionName, async () => {
    state.runner.setMessage(messageKey, null)
    try {
      const response = await write.add(
        `${state.resultUrl}/apollo-review/accept`,
        { expected_review: review.sent },
        { read: record({ message: text }) },
      )
      state.saveOptions.closeReview()
      const isReloaded = await state.reload()
      state.runner.announceMessage(
        messageKey,
        isReloaded
          ? response.message || 'Match accepted.'
          : 'Match accepted, but this view could not refresh. Reopen the saved list to see it. No new lookup is needed.',
      )
    } catch (failure) {
      const errorMessage = getErrorMessage(failure)
      const isReloaded = await state.reload()
      state.runner.setMessage(
        messageKey,
        isReloaded
          ? `${errorMessage} The latest saved details are now shown.`
          : `${errorMessage} This view could not refresh. Close and reopen this saved list before trying again.`,
        true,
      )
    }
  })
