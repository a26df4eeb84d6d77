import type { IntegrationObservation } from '../../../kit/context/index.ts'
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
import { formatBytes, formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'

/** Details of the email review, shown above the emails that it has found. */
export const readReportRun = object({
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
export type ReportRun = Read<typeof readReportRun>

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
  run: readReportRun,
  items: list(readEmail),
  has_more: flag,
  next_offset: optional(number),
})

export interface ReportPage {
  run: ReportRun
  items: ReviewedEmail[]
  hasMore: boolean
  nextOffset: number
}

export type ReportFilter = 'visible' | 'priority' | 'useful' | 'skipped' | 'all'

export const REPORT_FILTERS: readonly { value: ReportFilter; label: string }[] = [
  { value: 'visible', label: 'Priority & useful' },
  { value: 'priority', label: 'High priority' },
  { value: 'useful', label: 'Useful / review' },
  { value: 'skipped', label: 'Skipped' },
  { value: 'all', label: 'All saved messages' },
]

const request = createHttpClient({
  base: '/api/email-triage',
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not load this triage report.',
})

export async function loadEmailReport(
  runUuid: string,
  category: ReportFilter,
  offset: number,
  signal: AbortSignal,
): Promise<ReportPage> {
  const { run, items, has_more, next_offset } = await request(path`/runs/${runUuid}`, {
    query: { offset, limit: 10, category },
    signal,
    isSuccess: (body) => isObjectWithFields(body['run']),
    read: readReport,
  })
  return {
    run,
    items,
    hasMore: has_more && next_offset !== null,
    nextOffset: next_offset ?? 0,
  }
}

export async function loadEmailBody(
  runUuid: string,
  emailId: number,
  signal: AbortSignal,
): Promise<string> {
  const { body } = await request(path`/runs/${runUuid}/items/${emailId}/body`, {
    signal,
    read: object({ body: text }),
    fallbackMessage: 'Could not load this message.',
  })
  return body || '(No readable message text.)'
}

/** Identifies an email from a report when sending requests to the service. */
export interface EmailReference {
  run: string
  item: number
  threadId: number | null
  /**
   * Identifies the email itself. Unlike `item`, it's the same in every review that contains the
   * email.
   */
  messageKey: string
}

const getReviewedEmailUrl = ({ run, item }: EmailReference) => path`/runs/${run}/items/${item}`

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

/**
 * Adds an action to those that the user has already run for a sender. "Always Show" replaces
 * "Always Skip", and vice versa.
 */
export function appendActionReplacingOpposite(
  completedActions: readonly SenderAction[] = [],
  action: SenderAction,
): readonly SenderAction[] {
  const oppositeAction = { always_show: 'always_skip', always_skip: 'always_show' }[
    action as string
  ]
  return [
    ...completedActions.filter((other) => other !== action && other !== oppositeAction),
    action,
  ]
}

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
    lastResponse: { ...lastResponse, run: { ...lastResponse.run, ...counts } },
  }
}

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

export const isSearch = ({ scope }: ReportRun) => scope === 'search'
export const isEmailReviewRunning = ({ status }: ReportRun) =>
  status === 'queued' || status === 'running'

/**
 * Returns whether a review has saved its result. This includes reviews that the user has stopped, but
 * not those that are still running or have failed.
 */
export const hasReviewResult = (run: ReportRun) =>
  !isEmailReviewRunning(run) && run.status !== 'failed'

/**
 * Returns whether the app can change emails in the mailbox of this review, for example archive them.
 * The service only supports this for these providers.
 */
export const canManageMailbox = ({ provider }: ReportRun) =>
  provider === 'imap' || provider === 'outlook'

const SEARCH_FILTERS = ['name', 'email', 'subject', 'date_from', 'date_to']

/** Summarizes an email review, for example "24 newest unread checked of 64 in scope". */
export function getEmailReviewStatusText(run: ReportRun): string {
  const { status, requested_count: asked, fetched_count: fetched } = run
  if (status === 'failed') return run.stopped ? 'Stop requested' : 'Check could not be completed'
  if (isEmailReviewRunning(run))
    return isSearch(run)
      ? `Search ${status} · up to ${formatCountWithNoun(asked, 'match', 'matches')}`
      : `${formatCount(asked)}-message bounded review ${status}`
  if (isSearch(run))
    return `${formatCountWithNoun(fetched, 'search match', 'search matches')} saved`
  const filters = getRequestedSearchFilters(run).map(([name]) => name)
  const description = SEARCH_FILTERS.some((name) => filters.includes(name))
    ? 'matching messages reviewed'
    : 'newest unread checked'
  const total = run.selected_scope_total
  return `${formatCount(fetched)} ${description}${total ? ` of ${formatCount(total)} in scope` : ''}`
}

/** Returns the names and values of the filters that the user has set for this email review. */
export const getRequestedSearchFilters = ({
  manual_request: request,
}: ReportRun): [string, string][] =>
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
export function getMissingEmailsNote(run: ReportRun): string | null {
  if (!run.source_has_more || !hasReviewResult(run)) return null
  if (isSearch(run))
    return run.manual_request
      ? 'More matching mail or unchecked folders may remain. Narrow the filters or run another search; unrelated messages are not included.'
      : 'This search is bounded. Coverage details identify any remaining messages or folders.'
  const total = run.selected_scope_total
  const of = total ? ` from ${formatCount(total)} unread in the saved scope` : ''
  return `This is a bounded newest-message window${of}. Ask for a specific sender, subject, or date to search the connected mailbox without triaging the whole backlog.`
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

/** Describes the displayed emails for the assistant. */
export const describeEmailReportForAssistant = (
  runUuid: string,
  items: readonly ReviewedEmail[],
  hasMore: boolean,
  openedIds: readonly number[],
): IntegrationObservation => ({
  kind: 'email',
  label: `Email report ${runUuid}`,
  total: items.length,
  coverage: hasMore
    ? 'More messages remain in this report.'
    : 'Loaded message page. Message bodies and attachments are not copied into recall.',
  records: items.map((email) => ({
    run_uuid: runUuid,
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

export function formatEmailAccount(run: ReportRun): string {
  const account = run.provider_account_label || run.provider.toUpperCase()
  return run.provider_account_email ? `${account} (${run.provider_account_email})` : account
}
