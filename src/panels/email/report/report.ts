import { createHttpClient } from '../../../lib/http.ts'
import {
  dictionary,
  flag,
  id,
  isObjectWithFields,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'

/** Details of the email review, shown above the emails that it has found. */
export const readReviewSummary = object({
  status: text,
  stopped: flag,
  scope: text,
  scope_label: text,
  provider: text,
  provider_account_label: text,
  provider_account_email: text,
  requested_count: number,
  fetched_count: number,
  item_count: number,
  priority_count: number,
  useful_count: number,
  skipped_count: number,
  /** Total number of unread messages, if the service knows it. */
  selected_scope_total: optional(number),
  /** Options that the user chose in "Check Mail" for this review. */
  manual_request: optional(object({ count: number, label: text, filters: dictionary(text) })),
  review_progress: optional(
    object({ phase: text, reviewed: number, partial: number, pending: number }),
  ),
  review_error: text,
  review_notice: text,
  source_has_more: flag,
  mail_app: optional(object({ mail_app_url: text, mail_app_label: text })),
  mark_read_requested: flag,
  mark_read_applied_count: number,
  mark_read_failed_count: number,
  can_add_leads: flag,
})
export type ReviewSummary = Read<typeof readReviewSummary>

export const isSearchReview = ({ scope }: ReviewSummary) => scope === 'search'
export const isEmailReviewRunning = ({ status }: ReviewSummary) =>
  status === 'queued' || status === 'running'

/**
 * Returns whether a review has saved its result. This includes reviews that the user has stopped, but
 * not those that are still running or have failed.
 */
export const hasReviewResult = (review: ReviewSummary) =>
  !isEmailReviewRunning(review) && review.status !== 'failed'

/**
 * Returns whether the app can change emails in the mailbox of this review, for example archive them.
 * The service only supports this for these providers.
 */
export const canManageMailbox = ({ provider }: ReviewSummary) =>
  provider === 'imap' || provider === 'outlook'

export const readConversation = object({
  /** Identifies the email conversation. All of its emails have the same key. */
  key: text,
  state: text,
  version: number,
  follow_up_at: text,
  can_undo: flag,
})
export type EmailConversation = Read<typeof readConversation>

export const readEmail = object({
  id,
  /** Number by which the user and the assistant can refer to the email in the chat. */
  ordinal: number,
  subject: text,
  from_name: text,
  from_email: text,
  received_at: text,
  category: text,
  priority_reason: text,
  is_priority_watch: flag,
  is_unread: flag,
  can_change_read_state: flag,
  summary: text,
  snippet: text,
  message_url: text,
  message_link_label: text,
  mailbox: text,
  message_id: text,
  attachments: object({
    has_attachments: flag,
    /**
     * Whether the saved review contains information about attachments. If not, the email may have
     * attachments even if `files` is empty.
     */
    known: flag,
    files: list(object({ name: text, size: optional(number) })),
  }),
  conversation: optional(readConversation),
  corrections_available: flag,
})
export type ReviewedEmail = Read<typeof readEmail>

const readReport = object({
  run: readReviewSummary,
  items: list(readEmail),
  has_more: flag,
  next_offset: optional(number),
})

export interface ReportPage {
  review: ReviewSummary
  items: ReviewedEmail[]
  hasMore: boolean
  nextOffset: number
}

export type ReportFilter = 'visible' | 'priority' | 'useful' | 'skipped' | 'all'

/** Sends requests about email reviews. */
export const requestReviews = createHttpClient({
  base: '/api/email-triage',
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not load this triage report.',
})

export async function loadEmailReport(
  reviewUuid: string,
  category: ReportFilter,
  offset: number,
  signal: AbortSignal,
): Promise<ReportPage> {
  const { run, items, has_more, next_offset } = await requestReviews(path`/runs/${reviewUuid}`, {
    query: { offset, limit: 10, category },
    signal,
    isSuccess: (body) => isObjectWithFields(body['run']),
    read: readReport,
  })
  return {
    review: run,
    items,
    hasMore: has_more && next_offset !== null,
    nextOffset: next_offset ?? 0,
  }
}

export async function loadEmailBody(
  reviewUuid: string,
  emailId: number,
  signal: AbortSignal,
): Promise<string> {
  const { body } = await requestReviews(path`/runs/${reviewUuid}/items/${emailId}/body`, {
    signal,
    read: object({ body: text }),
    fallbackMessage: 'Could not load this message.',
  })
  return body || '(No readable message text.)'
}
