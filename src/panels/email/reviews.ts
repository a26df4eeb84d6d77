import type { IntegrationObservation } from '../../kit/context/index.ts'
import { emitAppEvent } from '../../lib/events.ts'
import { createHttpClient } from '../../lib/http.ts'
import { flag, list, optional, number, object, text, textId, type Read } from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { formatCount, formatCountWithNoun } from '../../lib/text.ts'
import { path } from '../../lib/urls.ts'

/**
 * An email review: the assistant checks one mailbox in the background and saves a report. The
 * service calls it a run.
 */
const readReview = object({
  uuid: textId,
  account_label: text,
  account_email: text,
  provider: text,
  /** "search" if the review searched the mailbox. Otherwise, it read the newest unread messages. */
  scope: text,
  scope_label: text,
  status: text,
  /** Description of the current step, for example "Reading new messages". */
  stage: text,
  /** Progress of the current step. Null if it can't be measured. */
  percentage: optional(number),
  done: optional(number),
  total: optional(number),
  /** Seconds since the start of the review, at the time of the response. */
  elapsed_seconds: number,
  created_at: text,
  archived_at: optional(text),
  fetched_count: number,
  priority_count: number,
  can_cancel: flag,
  can_retry: flag,
  can_archive: flag,
  can_restore: flag,
  can_delete: flag,
  /** Emails that have been found so far, while the review is running. */
  preview: list(object({ from: text, subject: text, summary: text })),
})
export type EmailReviewRun = Read<typeof readReview>

export type ReviewFilter = 'all' | 'active' | 'attention' | 'completed' | 'archived'

export const REVIEW_FILTERS: readonly { value: ReviewFilter; label: string }[] = [
  { value: 'all', label: 'Recent reviews' },
  { value: 'active', label: 'In progress' },
  { value: 'attention', label: 'Needs attention' },
  { value: 'completed', label: 'Completed' },
  { value: 'archived', label: 'Archived' },
]

const STATUS: Readonly<Record<string, string>> = {
  ready: 'Completed',
  partial: 'Incomplete',
  failed: 'Needs attention',
  queued: 'Queued',
  running: 'Running',
  stopped: 'Stop requested',
}

export const reviewStatusLabel = (status: string): string =>
  (Object.hasOwn(STATUS, status) && STATUS[status]) || status

const request = createHttpClient({
  base: '/api/email-triage',
  errorMessageSources: ['message'],
  fallbackMessage: 'That action could not be completed.',
})

export interface ReviewPageQuery {
  filter: ReviewFilter
  search: string
  /** `nextCursor` of the previous page of reviews, or 0 for the first page. */
  cursor: number
  openReviewUuid: string | null
}

export interface ReviewPage {
  items: readonly EmailReviewRun[]
  openReview: EmailReviewRun | null
  hasMore: boolean
  nextCursor: number | null
  activeCount: number
  /**
   * When the response arrived, in milliseconds since 1970. Used to keep the elapsed time of running
   * reviews up to date.
   */
  loadedAt: number
}

const readReviewPage = object({
  items: list(readReview),
  selected: optional(readReview),
  has_more: flag,
  next_cursor: optional(number),
  active_count: optional(number),
})

export async function loadReviewPage(
  query: ReviewPageQuery,
  signal: AbortSignal,
): Promise<ReviewPage> {
  const { filter, search, cursor, openReviewUuid } = query
  const isArchived = filter === 'archived'
  const answer = await request('/runs', {
    read: readReviewPage,
    query: {
      view: isArchived ? 'archived' : 'recent',
      q: search,
      before_id: cursor,
      status: isArchived ? 'all' : filter,
      run_uuid: openReviewUuid,
    },
    signal,
    isSuccess: ({ items }) => Array.isArray(items),
    fallbackMessage: 'Could not load your email reviews.',
  })
  return {
    items: answer.items,
    openReview: answer.selected,
    hasMore: answer.has_more,
    nextCursor: answer.next_cursor,
    activeCount: answer.active_count ?? answer.items.filter((review) => review.can_cancel).length,
    loadedAt: Date.now(),
  }
}

const idempotentRequest = createIdempotentClient(request)

export type ReviewAction = 'archive' | 'restore' | 'delete' | 'cancel' | 'retry'

/** Actions that remove a review from the displayed list and close its report. */
const REMOVING_ACTIONS: readonly ReviewAction[] = ['archive', 'restore', 'delete']

export const removesReview = (action: ReviewAction) => REMOVING_ACTIONS.includes(action)

/** Returns the name under which an action runs, for example "archive 5f3a". */
export const getReviewActionKey = (action: ReviewAction, reviewUuid: string) =>
  `${action} ${reviewUuid}`

/** Returns whether the action with this name, such as "archive 5f3a", removes its review. */
export const isRemovalActionKey = (actionKey: string) =>
  REMOVING_ACTIONS.some((action) => actionKey.startsWith(`${action} `))

/**
 * Archives, restores, deletes, cancels or retries an email review. Retrying starts a new review and
 * returns its id.
 */
export function performEmailReviewAction(
  reviewUuid: string,
  action: ReviewAction,
  thread_id: number | null,
) {
  const send = action === 'retry' ? idempotentRequest.create : request
  return send(
    action === 'delete' ? path`/runs/${reviewUuid}` : path`/runs/${reviewUuid}/${action}`,
    {
      method: action === 'delete' ? 'DELETE' : 'POST',
      treats404AsSuccess: action === 'delete' || action === 'cancel',
      json: { thread_id },
      read: object({ uuid: text }),
    },
  )
}

export const cancelAllEmailReviews = (thread_id: number | null) =>
  request('/cancel-all', { method: 'POST', json: { thread_id } })

/**
 * Tells the chat that an email review has started, so that the chat checks for the result more
 * often.
 */
export const notifyChatOfReviewStart = (thread_id: number | null) =>
  emitAppEvent('quorvin:email-review-started', { thread_id })

export const SUCCESS_MESSAGES: Record<ReviewAction, string> = {
  delete: 'Saved report deleted. Your emails have not changed.',
  archive:
    'Report archived. Find it under Archived to view or restore it. Your emails have not changed.',
  restore: 'Report restored to Recent reviews. Your emails have not changed.',
  cancel:
    'Stop requested. A request already in progress may finish first; no further review results will be committed.',
  retry: 'Your review is queued.',
}

export const DELETE_QUESTION =
  'Delete this saved review and its findings permanently? Emails in your mailbox and existing chat messages will not be deleted.'

/** Summarizes the result of a finished email review in one line. */
export function formatReviewOutcome(review: EmailReviewRun): string {
  const { status, scope, fetched_count: fetched, priority_count: priority } = review
  if (status === 'failed') return 'Could not establish what needs attention.'
  if (status === 'stopped') return 'Stopped at your request.'
  const found =
    scope === 'search'
      ? formatCountWithNoun(fetched, 'matching message')
      : `${formatCountWithNoun(fetched, 'message')} retrieved · ${formatCount(priority)} high priority`
  return status === 'partial' ? `${found} · Some work remains unchecked` : found
}

/**
 * Summarizes the list of email reviews, for example as "2 reviews in progress · 10+ saved reviews".
 */
export function formatEmailReviewsOverview(
  { items, hasMore, activeCount }: ReviewPage,
  isArchived: boolean,
): string {
  const start =
    activeCount > 0
      ? `${formatCountWithNoun(activeCount, 'review')} in progress`
      : 'Your saved email updates'
  const count = `${items.length}${hasMore ? '+' : ''}`
  const noun = items.length === 1 ? 'review' : 'reviews'
  return `${start} · ${count} ${isArchived ? 'archived' : 'saved'} ${noun}`
}

/** Describes the displayed email reviews for the assistant. */
export const describeEmailReviewsForAssistant = (
  { items, hasMore }: ReviewPage,
  isArchived: boolean,
): IntegrationObservation => ({
  kind: 'email',
  label: isArchived ? 'Archived email reviews' : 'Recent email reviews',
  total: items.length,
  coverage: hasMore
    ? 'More saved reports are available on another page.'
    : 'This filtered report page is complete.',
  records: items.map((review) => ({
    run_uuid: review.uuid,
    account: review.account_label,
    email: review.account_email,
    provider: review.provider,
    status: review.status,
    scope: review.scope_label,
    created_at: review.created_at,
    reviewed: review.fetched_count,
    priority: review.priority_count,
    archived_at: review.archived_at,
  })),
})
