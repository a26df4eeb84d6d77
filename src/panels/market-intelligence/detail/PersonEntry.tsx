/*
 * Renders one person of a business as a list row with a selection checkbox, contact links, lookup
 * status texts and a source badge. The row adds a collapsible section only when `hasPersonDetails`
 * finds something to put in it, and `PersonDetails` then fills that section. Everything that runs
 * goes through the shared `businessActions`: its `runner` disables controls while an action is in
 * progress, and accepting a match is started from here. Selection is held by the caller, so the
 * checkbox only reports changes.
 */
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Section } from '../../../kit/ui/index.ts'
import { ContactLinks } from '../results/ContactLinks.tsx'
import type { PersonContacts } from '../results/contactDetail.ts'
import { WebLink } from '../results/WebLink.tsx'
import {
  removeSupportHints,
  getEmailLookupStatus,
  canShowMatch,
  getPersonKey,
  isMatchUnconfirmed,
  getPhoneLookupStatus,
  getSourceUrls,
} from './people.ts'
import { ProviderContactMatch } from './ProviderContactMatch.tsx'
import { ActionResultMessage } from './ActionResultMessage.tsx'
import type { BusinessActions } from './useBusinessActions.ts'

interface PersonEntryProps {
  businessActions: BusinessActions
  entry: PersonContacts
  isSelected: boolean
  /**
   * Disables the checkbox whenever it is true, even for a person who is already selected. The
   * caller therefore has to pass false for people who should still be deselectable.
   */
  isLimitReached: boolean
  onToggle: () => void
  /**
   * Passed down unchanged to `ProviderContactMatch`, where the button of an accepted match calls
   * it.
   */
  onOpenSavePreview: () => void
}

/** A person of a business, with their contact details and a checkbox. */
export function PersonEntry({
  businessActions,
  entry,
  isSelected,
  isLimitReached,
  onToggle,
  onOpenSavePreview,
}: PersonEntryProps) {
  const { person, details } = entry
  const { runner } = businessActions
  // The email status is left out once `details` contains an email, while the phone status is
  // always asked for. Entries that are false or empty are filtered out before joining, so a person
  // with an email shows just the phone status, without a stray separator.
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
        disabled={runner.busy || isLimitReached || Boolean(person.apollo_async_pending)}
        onChange={onToggle}
      />
      <div>
        <b>{person.name}</b>
        {person.title && <small>{person.title}</small>}
        <ContactLinks details={details} />
        <small>{statusTexts.filter(Boolean).join(' · ')}</small>
        <Badge>{person.source === 'apollo' ? 'Apollo' : 'Website'}</Badge>
        <ActionResultMessage runner={runner} messageKey={`person:${getPersonKey(person)}`} />
        {hasPersonDetails(person) && (
          <Section
            title={
              isMatchUnconfirmed(person.apollo_review)
                ? 'Review possible match'
                : 'Contact details & sources'
            }
            isCollapsedOnPhone
            hidesTitleFromAssistant
            className="qv-phone-disclosure"
          >
            <PersonDetails
              businessActions={businessActions}
              person={person}
              onOpenSavePreview={onOpenSavePreview}
            />
          </Section>
        )}
      </div>
    </li>
  )
}

/** Returns whether `PersonDetails` has anything to show. */
const hasPersonDetails = (person: PersonContacts['person']) =>
  Boolean(person.apollo_lookup_attention) ||
  canShowMatch(person.apollo_review) ||
  person.match_confidence !== undefined ||
  getSourceUrls(person).length > 0

interface PersonDetailsProps extends Pick<
  PersonEntryProps,
  'businessActions' | 'onOpenSavePreview'
> {
  person: PersonContacts['person']
}

/**
 * Rendered only when `hasPersonDetails` returns true. A block added here needs a matching
 * condition there, or it stays hidden for people who have nothing else to show.
 */
function PersonDetails({ businessActions, person, onOpenSavePreview }: PersonDetailsProps) {
  const { apollo_review: match, apollo_lookup_attention: attention } = person
  // `runningAction` is compared with a key that contains the person's key, so only the row whose
  // match is being accepted shows progress, while `busy` disables the buttons in all rows.
  const { runner, isPhone, acceptContactMatch } = businessActions
  // The confidence is compared with undefined instead of being tested for truthiness, so a value
  // of 0 is still shown. The source addresses serve as React keys and so need to be unique within
  // a person.
  return (
    <div className="qv-market-person-more">
      {/* If the match has an error, `ProviderContactMatch` shows it instead. */}
      {attention && !match?.error && (
        <AnimatedDetails>
          <summary>Contact check needs attention</summary>
          <p>{removeSupportHints(attention)}</p>
        </AnimatedDetails>
      )}
      {canShowMatch(match) && (
        <ProviderContactMatch
          match={match}
          saveLabel={isPhone ? 'Save to Contacts…' : 'Save / review updates'}
          disabled={runner.busy}
          accepting={runner.runningAction === `accept-match:${getPersonKey(person)}`}
          onAccept={() => void acceptContactMatch(person, match)}
          onOpenSavePreview={onOpenSavePreview}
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
