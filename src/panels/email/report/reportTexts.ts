import type { IntegrationObservation } from '../../../kit/context/index.ts'
import { formatBytes, formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import {
  hasReviewResult,
  isEmailReviewRunning,
  isSearchReview,
  type ReportFilter,
  type ReviewedEmail,
  type ReviewSummary,
} from './report.ts'

export const REPORT_FILTERS: readonly { value: ReportFilter; label: string }[] = [
  { value: 'visible', label: 'Priority & useful' },
  { value: 'priority', label: 'High priority' },
  { value: 'useful', label: 'Useful / review' },
  { value: 'skipped', label: 'Skipped' },
  { value: 'all', label: 'All saved messages' },
]

export const CONVERSATION_STATES = [
  { value: 'review', label: 'Needs review' },
  { value: 'needs_reply', label: 'Needs my reply' },
  { value: 'waiting', label: 'Waiting on them' },
  { value: 'follow_up', label: 'Follow up' },
  { value: 'fyi', label: 'FYI' },
  { value: 'done', label: 'Done' },
]

const RATINGS = [
  { value: 'priority', label: 'High priority' },
  { value: 'useful', label: 'Medium priority' },
  { value: 'skipped', label: 'Low priority' },
]

const MISTAKES = [
  { value: 'irrelevant', label: 'Not relevant' },
  { value: 'missed_urgent', label: 'Missed urgent request' },
  { value: 'wrong_reply_state', label: 'Wrong reply status' },
  { value: 'undo', label: 'Undo last correction' },
]

/**
 * Returns the corrections that the user can choose for an email. Emails that were found by a search
 * have no priority, so the priorities aren't offered for them.
 */
export const getEmailCorrectionOptions = (isSearch: boolean) =>
  isSearch ? MISTAKES : [...RATINGS, ...MISTAKES]

export const CONTACT_TYPES = [
  { value: 'client', label: 'Client' },
  { value: 'lead', label: 'Lead' },
  { value: 'vendor', label: 'Vendor' },
  { value: 'partner', label: 'Partner' },
  { value: 'personal', label: 'Personal' },
  { value: 'other', label: 'Other' },
]

const SEARCH_FILTERS = ['name', 'email', 'subject', 'date_from', 'date_to']

/** Summarizes an email review, for example "24 newest unread checked of 64 in scope". */
export function getEmailReviewStatusText(review: ReviewSummary): string {
  const { status, requested_count: requestedCount, fetched_count: fetchedCount } = review
  if (status === 'failed') return review.stopped ? 'Stop requested' : 'Check could not be completed'
  if (isEmailReviewRunning(review))
    return isSearchReview(review)
      ? `Search ${status} · up to ${formatCountWithNoun(requestedCount, 'match', 'matches')}`
      : `${formatCount(requestedCount)}-message bounded review ${status}`
  if (isSearchReview(review))
    return `${formatCountWithNoun(fetchedCount, 'search match', 'search matches')} saved`
  const filters = getRequestedSearchFilters(review).map(([name]) => name)
  const description = SEARCH_FILTERS.some((name) => filters.includes(name))
    ? 'matching messages reviewed'
    : 'newest unread checked'
  const total = review.selected_scope_total
  return `${formatCount(fetchedCount)} ${description}${total ? ` of ${formatCount(total)} in scope` : ''}`
}

/** Returns the names and values of the filters that the user has set for this email review. */
export const getRequestedSearchFilters = ({
  manual_request: request,
}: ReviewSummary): [string, string][] =>
  Object.entries(request?.filters ?? {}).filter(([, value]) => value)

const FILTER_NAMES: Readonly<Record<string, string>> = {
  subject: 'Subject',
  email: 'Address',
  name: 'Name',
  topic: 'Topic',
  description: 'Description',
  date_from: 'From date',
  date_to: 'Through date',
}

export const getSearchFilterLabel = (name: string) =>
  (Object.hasOwn(FILTER_NAMES, name) && FILTER_NAMES[name]) || name

/**
 * Explains which emails may be missing from the report. Null if none are, or if the review is still
 * running or has failed.
 */
export function getMissingEmailsNote(review: ReviewSummary): string | null {
  if (!review.source_has_more || !hasReviewResult(review)) return null
  if (isSearchReview(review))
    return review.manual_request
      ? 'More matching mail or unchecked folders may remain. Narrow the filters or run another search; unrelated messages are not included.'
      : 'This search is bounded. Coverage details identify any remaining messages or folders.'
  const total = review.selected_scope_total
  const scopeText = total ? ` from ${formatCount(total)} unread in the saved scope` : ''
  return `This is a bounded newest-message window${scopeText}. Ask for a specific sender, subject, or date to search the connected mailbox without triaging the whole backlog.`
}

/**
 * Formats the size of an attachment, for example as "1.5 KB". Returns an empty string if it is
 * unknown.
 */
export const formatAttachmentSize = (bytes: number | null) =>
  bytes === null ? '' : formatBytes(bytes)

/** Returns text that helps the user find the email in their own email app. */
export const getEmailDetailsText = (email: ReviewedEmail): string =>
  [email.subject, email.from_email, email.received_at, email.mailbox, email.message_id]
    .filter(Boolean)
    .join('\n')

export const getSenderName = ({ from_name, from_email }: ReviewedEmail) =>
  from_name || from_email || 'Unknown sender'

export function formatEmailAccount(review: ReviewSummary): string {
  const account = review.provider_account_label || review.provider.toUpperCase()
  return review.provider_account_email ? `${account} (${review.provider_account_email})` : account
}

/** Describes the displayed emails for the assistant. */
export const describeEmailReportForAssistant = (
  reviewUuid: string,
  items: readonly ReviewedEmail[],
  hasMore: boolean,
  openedIds: readonly number[],
): IntegrationObservation => ({
  kind: 'email',
  label: `Email report ${reviewUuid}`,
  total: items.length,
  coverage: hasMore
    ? 'More messages remain in this report.'
    : 'Loaded message page. Message bodies and attachments are not copied into recall.',
  records: items.map((email) => ({
    run_uuid: reviewUuid,
    item_id: email.id,
    subject: email.subject,
    from_name: email.from_name,
    from_email: email.from_email,
    received_at: email.received_at,
    category: email.category,
    summary: email.summary,
    snippet: email.snippet,
    opened: openedIds.includes(email.id),
    unread: email.is_unread,
  })),
})
