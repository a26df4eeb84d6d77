import { emitAppEvent } from '../../../lib/events.ts'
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
import { createIdempotentClient } from '../../../lib/retryIds.ts'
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

const readConversation = object({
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

const request = createHttpClient({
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
  const { run, items, has_more, next_offset } = await request(path`/runs/${reviewUuid}`, {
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
  const { body } = await request(path`/runs/${reviewUuid}/items/${emailId}/body`, {
    signal,
    read: object({ body: text }),
    fallbackMessage: 'Could not load this message.',
  })
  return body || '(No readable message text.)'
}

/** Identifies an email from a report when sending requests to the service. */
export interface EmailReference {
  reviewUuid: string
  emailId: number
  threadId: number | null
  /**
   * Identifies the email itself. Unlike `emailId`, it's the same in every review that contains the
   * email.
   */
  messageKey: string
}

const getReviewedEmailUrl = ({ reviewUuid, emailId }: EmailReference) =>
  path`/runs/${reviewUuid}/items/${emailId}`

/** Tells the assistant which email the user is looking at. Errors are ignored. */
export function reportFocusedEmailToAssistant(emailReference: EmailReference): void {
  void request(`${getReviewedEmailUrl(emailReference)}/focus`, {
    method: 'POST',
    json: { thread_id: emailReference.threadId },
  }).catch(() => {})
}

const once = createIdempotentClient(request, 'client_request_id')
const readMessage = object({ message: text })
const createTriageRequestIdFormatter = (action: string) => (id: string) => `triage-${action}-${id}`

/** Marks an email as read if it is unread, and vice versa. Returns whether it is unread now. */
export async function changeReadState(
  emailReference: EmailReference,
  wasUnread: boolean,
): Promise<boolean> {
  reportFocusedEmailToAssistant(emailReference)
  const change = { read: wasUnread, expected_current_state: wasUnread ? 'unread' : 'read' }
  const { is_unread } = await once.update(`${getReviewedEmailUrl(emailReference)}/read-state`, {
    method: 'PATCH',
    json: { ...change, thread_id: emailReference.threadId },
    formatId: createTriageRequestIdFormatter('read'),
    isSuccess: (answer) => typeof answer['is_unread'] === 'boolean',
    read: object({ is_unread: flag }),
    fallbackMessage: 'Could not change read state.',
  })
  return is_unread
}

export type SenderAction = 'always_show' | 'always_skip' | 'priority_watch' | 'add_contact'

const OPPOSITE_ACTIONS: Partial<Record<SenderAction, SenderAction>> = {
  always_show: 'always_skip',
  always_skip: 'always_show',
}

/**
 * Adds an action to those that the user has already run for a sender. "Always Show" replaces
 * "Always Skip", and vice versa.
 */
export const appendActionReplacingOpposite = (
  completedActions: readonly SenderAction[] = [],
  action: SenderAction,
): readonly SenderAction[] => [
  ...completedActions.filter((other) => other !== action && other !== OPPOSITE_ACTIONS[action]),
  action,
]

export async function runSenderAction(
  emailReference: EmailReference,
  action: SenderAction,
  contact_type: string,
): Promise<string> {
  reportFocusedEmailToAssistant(emailReference)
  const change = { action, ...(action === 'add_contact' && { contact_type }) }
  const write = action === 'add_contact' ? once.create : once.update
  const { message } = await write(`${getReviewedEmailUrl(emailReference)}/sender-action`, {
    read: readMessage,
    json: { ...change, thread_id: emailReference.threadId },
    formatId: createTriageRequestIdFormatter(action),
    fallbackMessage: 'Could not update this sender.',
  })
  emitAppEvent('quorvin:email-preferences-updated')
  return message || 'Saved.'
}

/** The endpoint for leads expects the request id in a header instead of the body. */
const onceWithHeaderId = createIdempotentClient(request)

export async function addEmailToLeads(emailReference: EmailReference): Promise<string> {
  const { message } = await onceWithHeaderId.create(`${getReviewedEmailUrl(emailReference)}/lead`, {
    read: readMessage,
    json: {},
    isSuccess: ({ success }) => success === true,
    fallbackMessage: 'Could not add this email to Lead Tracker.',
  })
  return message || 'Added to Lead Tracker.'
}

export type Correction =
  | { kind: 'state'; state: string; version: number; date?: string }
  | { kind: 'feedback'; value: string }

const readCorrection = object({
  message: text,
  conversation: optional(readConversation),
  category: text,
  /**
   * Updated totals of the report, such as the number of priority emails. Only contains those that
   * have changed.
   */
  counts: dictionary(number),
})
export type CorrectionAnswer = Read<typeof readCorrection>

export const saveReportCorrection = (emailReference: EmailReference, correction: Correction) =>
  request(`${getReviewedEmailUrl(emailReference)}/correction`, {
    read: readCorrection,
    method: 'POST',
    json: correction,
    fallbackMessage: 'Could not save this change.',
  })

/**
 * Updates the displayed report after the user has corrected the priority of an email or the status
 * of its conversation. A new status applies to all emails of the conversation.
 */
export function applyCorrectionToReport<
  Shown extends { items: ReviewedEmail[]; lastResponse: ReportPage },
>(
  displayedReport: Shown,
  emailId: number,
  { conversation, category, counts }: Omit<CorrectionAnswer, 'message'>,
): Shown {
  const applyCorrectionToEmail = (email: ReviewedEmail): ReviewedEmail => {
    if (conversation)
      return email.conversation?.key === conversation.key ? { ...email, conversation } : email
    return category && email.id === emailId ? { ...email, category } : email
  }
  const { lastResponse } = displayedReport
  return {
    ...displayedReport,
    items: displayedReport.items.map(applyCorrectionToEmail),
    lastResponse: { ...lastResponse, review: { ...lastResponse.review, ...counts } },
  }
}
