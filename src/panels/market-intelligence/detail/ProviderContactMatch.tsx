/*
 * Presents the result of a provider lookup for one person, with the next step that fits its
 * status. A result without a match skips the profile, but still shows a pending check, an error
 * and the time of the lookup. For other statuses, `FoundProfile` shows the returned details and
 * offers either accepting the match or, once accepted, opening the save options. The component
 * holds no state itself: both steps are callbacks, and a changed `match` from the caller switches
 * between them.
 */
import { AnimatedDetails } from '../../../kit/motion/index.ts'
import { Badge, Button, DetailList, Toolbar } from '../../../kit/ui/index.ts'
import { list, object, textId } from '../../../lib/read.ts'
import { formatDateTime } from '../../../lib/time.ts'
import { isWebAddress } from '../../../lib/urls.ts'
import { parseJsonList, type ProviderMatch } from '../records.ts'
import { WebLink } from '../results/WebLink.tsx'
import { removeSupportHints } from './people.ts'

interface ProviderMatchProps {
  match: ProviderMatch
  /** Label of the button that opens the options for saving the person as a contact. */
  saveLabel: string
  /**
   * Applies to both the accept button and the save button.
   */
  disabled: boolean
  /**
   * True while this match is being accepted. It only affects the accept button, which then shows
   * progress.
   */
  accepting: boolean
  onAccept: () => void
  onOpenSavePreview: () => void
}

/**
 * Shows the profile that a data provider has found for a person. Its contact details are only used
 * after the user has accepted the match.
 */
export function ProviderContactMatch(props: ProviderMatchProps) {
  const { status, phone_pending, error, checked_at } = props.match
  // If formatting gives an empty result, the line with the lookup time is left out.
  const checkedAt = formatDateTime(checked_at)
  return (
    <div className="qv-market-match" role="note" aria-label={getMatchHeading(status)}>
      {status !== 'no_match' && <FoundProfile {...props} />}
      {phone_pending && (
        <p>Additional details are being checked in the background. You can close this panel.</p>
      )}
      {error && (
        <AnimatedDetails>
          <summary>Additional provider lookup</summary>
          <p>{removeSupportHints(error)}</p>
        </AnimatedDetails>
      )}
      {checkedAt && <small>Saved lookup · {checkedAt}</small>}
    </div>
  )
}

/**
 * Used as the accessible label of the note. Any status other than 'no_match' and 'accepted' counts
 * as needing review.
 */
function getMatchHeading(status: ProviderMatch['status']): string {
  if (status === 'no_match') return 'Provider lookup result'
  return status === 'accepted' ? 'Accepted contact match' : 'Contact details need review'
}

/** Shows the profile, with a button to accept it or, if that was done, to save its details. */
function FoundProfile(props: ProviderMatchProps) {
  const { match, saveLabel, disabled, accepting, onAccept, onOpenSavePreview } = props
  const { status, candidate, phone_pending } = match
  const isAccepted = status === 'accepted'
  const { badge, explanation, nextStep } = getMatchTexts(status, saveLabel)
  // The accept button needs a candidate with an `apollo_id`, so a match without one shows its
  // texts and details but no button. The save button depends on the status alone. The two are
  // never shown together.
  return (
    <>
      <Badge tone={isAccepted ? 'success' : 'warning'}>{badge}</Badge>
      <p>{explanation}</p>
      {candidate && (
        <DetailList details={getContactMatchDetails(candidate, phone_pending ?? false)} />
      )}
      <small>{nextStep}</small>
      {!isAccepted && candidate?.apollo_id && (
        <Toolbar>
          <Button size="small" busy={accepting} disabled={disabled} onClick={onAccept}>
            {accepting ? 'Accepting…' : 'Accept this match'}
          </Button>
          <small>
            No new lookup or credit charge.
            {phone_pending &&
              ' Accepting also allows remaining details from this lookup to join the research when they arrive.'}
          </small>
        </Toolbar>
      )}
      {isAccepted && (
        <div>
          <Button size="small" disabled={disabled} onClick={onOpenSavePreview}>
            {saveLabel}
          </Button>
        </div>
      )}
    </>
  )
}

/**
 * 'no_match' doesn't get here, because `ProviderContactMatch` doesn't render the profile for it.
 * Besides 'accepted', only 'low_confidence' has its own badge; the remaining statuses share the
 * unconfirmed one.
 */
function getMatchTexts(status: ProviderMatch['status'], saveLabel: string) {
  if (status === 'accepted')
    return {
      badge: 'Match accepted',
      explanation: 'This identity was accepted by a user. Provider confidence is unchanged.',
      nextStep: `Use ${saveLabel} to review saving these details. Existing saved contact fields have not been changed.`,
    }
  return {
    badge:
      status === 'low_confidence'
        ? 'Low confidence — needs review'
        : 'Unconfirmed match — needs review',
    explanation: 'Possible match for this person. Check the identity before using these details.',
    nextStep:
      'Accept to use these details in this research. Existing nonempty fields stay unchanged; Contacts are updated separately.',
  }
}

/**
 * Reads a list of objects and keeps just their `number`. It is created once here because it
 * doesn't depend on any match.
 */
const readPhoneNumbers = list(object({ number: textId }))

/**
 * Builds the label and value pairs for the list. `as const` keeps each pair a tuple instead of
 * widening it to an array of mixed values.
 */
function getContactMatchDetails(
  candidate: NonNullable<ProviderMatch['candidate']>,
  isPhonePending: boolean,
) {
  const { name, title, organization, city, state, email, phone_numbers, linkedin_url } = candidate
  // `phone_numbers` goes through `parseJsonList` first, and the reader then checks the shape of
  // what comes out.
  const numbers = readPhoneNumbers(parseJsonList(phone_numbers)).map(({ number }) => number)
  // The fallbacks use `||`, so an empty text counts as missing too. Without numbers, the phone
  // reads 'Still checking…' during a pending lookup and 'Not returned' otherwise; with two
  // numbers, it reads '1 · 2'. A city without a state is shown without a comma. The profile is
  // linked only if its address passes `isWebAddress`.
  return [
    ['Returned name', name],
    ['Role', title],
    ['Company', organization?.name],
    ['Location', [city, state].filter(Boolean).join(', ')],
    ['Email', email || 'Not returned'],
    ['Phone', numbers.join(' · ') || (isPhonePending ? 'Still checking…' : 'Not returned')],
    [
      'Profile',
      isWebAddress(linkedin_url) ? (
        <WebLink to={linkedin_url}>View returned profile</WebLink>
      ) : null,
    ],
  ] as const
}
