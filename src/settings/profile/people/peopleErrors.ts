/*
 * Turns failed requests to the service into errors that a user can understand. `toReadableError`
 * chooses one text from the response or the original error and passes it to `myFactsErrorMessage`,
 * which looks it up in `MESSAGES`. The check for missing date labels uses the same lookup without
 * a request, so both show the same wording.
 */
import { RequestError } from '../../../lib/http.ts'
import { object, text } from '../../../lib/read.ts'

const readRefusal = object({ error: text, reason: text, message: text })

/** Replaces the service's error code with a message for the user. */
export function toReadableError({ message, kind, status, body }: RequestError): RequestError {
  // The body's `message` is renamed because the error has a `message` of its own, which is the
  // last resort in the chain below.
  const { error, reason, message: refusalMessage } = readRefusal(body)
  // If the service has rejected an entry with a successful status, `message` is the best
  // explanation. In all other cases, the error code is.
  const errorCodeOrMessage = (kind === 'refused' && refusalMessage) || error || reason || message
  // Treat the error "stale_revision" as a conflict (409), whatever the response's status is, so
  // that the displayed data is reloaded.
  const effectiveStatus = [error, reason, message].includes('stale_revision') ? 409 : status
  // Kind and body are carried over, so code that catches the new error can still inspect them. For
  // example, a response with status 400 and the error "stale_revision" becomes an error with
  // status 409 and the text about another session.
  return new RequestError(myFactsErrorMessage(errorCodeOrMessage), kind, effectiveStatus, body)
}

/** Returns a readable message for an error code of the service. */
export function myFactsErrorMessage(text: string): string {
  // The prefix is only removed at the start of the text. "Invalid structured-memory subject:
  // pronoun_subject" becomes "pronoun_subject", which is a key of `MESSAGES`.
  const code = text.replace(/^Invalid structured-memory subject: /, '')
  // Unknown codes are made legible instead of being hidden: "moon_is_full" becomes "moon is full".
  // A sentence without underscores passes through unchanged, which matters because
  // `toReadableError` can also pass in a complete message.
  return Object.hasOwn(MESSAGES, code) ? MESSAGES[code]! : code.replaceAll('_', ' ')
}

/**
 * The keys must match the codes exactly, otherwise the user sees the code with spaces.
 * `date_label_required` is also used by `getDateLabelError`, so renaming it affects that check
 * too. The functions above can use this constant although it is declared below them, because they
 * only read it when called.
 */
const MESSAGES: Record<string, string> = {
  stale_revision:
    'This entry changed in another session. Reloaded the latest version; please review it again.',
  incompatible_relationship:
    'That relationship conflicts with an existing close-family relationship. Edit the existing relationship instead.',
  duplicate_date: 'That date is already stored for this person.',
  different_date_already_stored:
    'A different date of this type is already stored for this person. Edit that date instead.',
  pronoun_subject: 'Use the person’s name rather than a pronoun such as “she” or “her.”',
  relationship_label_used_as_subject:
    'Enter the person’s name in Who and their role in Relationship.',
  subject_identity_conflict:
    'That name or alias already belongs to another person. Edit or consolidate the existing person instead.',
  self_cannot_have_owner_relationship: 'Your own profile cannot have a relationship-to-you label.',
  self_referential_relationship: 'A person cannot be related to themselves.',
  invalid_relationship: 'Enter two different people and a relationship label.',
  relationship_required: 'Enter the relationship, such as spouse, daughter, student, or neighbor.',
  relationship_requires_subject_value: 'Choose the person connected by this relationship.',
  relationship_requires_person_and_label:
    'Enter both the person’s name and their relationship to you.',
  relationship_requires_relationship_editor:
    'Use the Relationship editor to save a person-to-person relationship.',
  subject_value_requires_relationship_editor:
    'Use the Relationship editor when the fact value is another person.',
  invalid_date: 'Enter a valid date.',
  date_label_required: 'Enter a label that explains what this date represents.',
  date_label_too_long: 'Keep the date label under 200 characters.',
  fact_value_required: 'Enter a value for this fact.',
  attribute_required: 'Enter an attribute for this fact.',
  self_subject_cannot_be_deleted: 'Your own People & Dates profile cannot be deleted.',
  self_subject_cannot_be_merged_away: 'Your own profile must be the record that is kept.',
  merge_target_required: 'Choose the person record Quorvin should keep.',
  merge_requires_two_people: 'Choose a different person record to keep.',
  duplicate_date_with_reminder_requires_review:
    'Both records contain the same date and the duplicate has an active reminder. Resolve that reminder before merging.',
  subject_identity_ambiguous:
    'One of the linked relationships also has duplicate people. Merge those identity cards first, then try again.',
  subject_merge_incomplete:
    'Quorvin could not safely move every linked entry, so nothing was merged.',
  unsupported_subject_value_fact:
    'This person has an older linked fact that must be edited before the records can be merged.',
  person_notes_too_long: 'Keep person notes under 5,000 characters.',
}
