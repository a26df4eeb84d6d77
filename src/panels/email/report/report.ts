import type { IntegrationObservation } from '../../../kit/context/index.ts'
import { announce } from '../../../lib/events.ts'
import { createClient } from '../../../lib/http.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { formatBytes } from '../../../lib/text.ts'
import { path } from '../../../lib/urls.ts'

/** What stands at the head of a report. */
export interface ReportRun {
  status: string
  stopped?: boolean
  scope: string
  scope_label: string
  provider: string
  provider_account_label?: string
  provider_account_email?: string
  requested_count: number
  fetched_count: number
  item_count: number
  priority_count: number
  useful_count: number
  skipped_count: number
  /** How many unread messages there are in all, where the service knows. */
  selected_scope_total?: number | null
  manual_request?: ManualRequest | null
  review_progress?: {
    phase: string
    reviewed: number
    partial: number
    pending: number
  } | null
  review_error?: string | null
  review_notice?: string | null
  source_has_more?: boolean
  mail_app?: { mail_app_url: string; mail_app_label: string } | null
  mark_read_requested?: boolean
  mark_read_applied_count?: number
  mark_read_failed_count?: number
  can_add_leads?: boolean
}

/** What the user has asked for. */
interface ManualRequest {
  count: number
  label: string
  filters?: Readonly<Record<string, string>> | readonly never[]
}

export interface ReviewedEmail {
  id: number
  /** By which the assistant refers to it. */
  ordinal: number
  subject: string
  from_name: string
  from_email: string
  received_at: string
  category: string
  priority_reason: string
  is_priority_watch: boolean
  is_unread: boolean
  can_change_read_state: boolean
  summary: string
  snippet: string
  message_url: string
  message_link_label: string
  mailbox: string
  message_id: string
  attachments?: Attachments
  conversation: EmailConversation | null
  corrections_available: boolean
}

interface Attachments {
  has_attachments?: boolean
  /** Whether the list of files is complete. */
  known?: boolean
  files?: readonly { name: string; size: number | null }[]
}

export interface EmailConversation {
  /** The same for all emails of one conversation. */
  key: string
  state: string
  version: number
  follow_up_at: string | null
  can_undo: boolean
}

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

const triage = createClient({
  base: '/api/email-triage',
  errors: ['message'],
  fallback: 'Could not load this triage report.',
})

export async function loadReport(
  run: string,
  category: ReportFilter,
  offset: number,
  signal: AbortSignal,
): Promise<ReportPage> {
  const answer = await triage<{
    run: ReportRun
    items?: ReviewedEmail[]
    has_more?: boolean
    next_offset?: number | null
  }>(path`/runs/${run}`, {
    query: { offset, limit: 10, category },
    signal,
    accept: (body) => typeof body['run'] === 'object' && body['run'] !== null,
  })
  const { items = [], has_more = false, next_offset: next } = answer
  return {
    run: answer.run,
    items,
    hasMore: has_more && typeof next === 'number',
    nextOffset: next ?? 0,
  }
}

export async function loadBody(run: string, item: number, signal: AbortSignal): Promise<string> {
  const { body } = await triage<{ body?: string | null }>(path`/runs/${run}/items/${item}/body`, {
    signal,
    fallback: 'Could not load this message.',
  })
  return body || '(No readable message text.)'
}

/** One reviewed email, as its requests name it. */
export interface EmailPlace {
  run: string
  item: number
  threadId: number | null
}

const addressOf = ({ run, item }: EmailPlace) => path`/runs/${run}/items/${item}`

/** Lets the conversation know which email the user looks at; nothing depends on it. */
export function focusEmail(place: EmailPlace): void {
  void triage(`${addressOf(place)}/focus`, {
    method: 'POST',
    json: { thread_id: place.threadId },
  }).catch(() => {})
}

const once = createOnce(triage, 'client_request_id')
const idAs = (action: string) => (id: string) => `triage-${action}-${id}`

/** Marks an unread email as read and a read one as unread; answers whether it is unread now. */
export async function changeReadState(place: EmailPlace, isUnread: boolean): Promise<boolean> {
  focusEmail(place)
  const change = { read: isUnread, expected_current_state: isUnread ? 'unread' : 'read' }
  const { is_unread } = await once<{ is_unread?: boolean }>(`${addressOf(place)}/read-state`, {
    method: 'PATCH',
    json: { ...change, thread_id: place.threadId },
    idAs: idAs('read'),
    accept: (answer) => typeof answer['is_unread'] === 'boolean',
    fallback: 'Could not change read state.',
  })
  return is_unread === true
}

export type SenderAction = 'always_show' | 'always_skip' | 'priority_watch' | 'add_contact'

export async function changeSender(
  place: EmailPlace,
  action: SenderAction,
  contact_type: string,
): Promise<string> {
  focusEmail(place)
  const change = { action, ...(action === 'add_contact' && { contact_type }) }
  const { message } = await once<{ message?: string }>(`${addressOf(place)}/sender-action`, {
    json: { ...change, thread_id: place.threadId },
    idAs: idAs(action),
    fallback: 'Could not update this sender.',
  })
  announce('quorvin:email-preferences-updated')
  return message || 'Saved.'
}

const addOnce = createOnce(triage)

export async function addToLeads(place: EmailPlace): Promise<string> {
  const { message } = await addOnce<{ message?: string }>(`${addressOf(place)}/lead`, {
    json: {},
    accept: ({ success }) => success === true,
    fallback: 'Could not add this email to Lead Tracker.',
  })
  return message || 'Added to Lead Tracker.'
}

export type Correction =
  | { kind: 'state'; state: string; version: number; date?: string }
  | { kind: 'feedback'; value: string }

export interface CorrectionAnswer {
  message?: string
  conversation?: EmailConversation | null
  category?: string
  counts?: Partial<ReportRun>
}

export const correct = (place: EmailPlace, correction: Correction) =>
  triage<CorrectionAnswer>(`${addressOf(place)}/correction`, {
    method: 'POST',
    json: correction,
    fallback: 'Could not save this change.',
  })

/** The report as it is after a correction: the whole conversation follows it. */
export function withCorrection<Shown extends { items: ReviewedEmail[]; last: ReportPage }>(
  shown: Shown,
  corrected: number,
  { conversation, category, counts }: CorrectionAnswer,
): Shown {
  const change = (email: ReviewedEmail): ReviewedEmail => {
    if (conversation)
      return email.conversation?.key === conversation.key ? { ...email, conversation } : email
    return category && email.id === corrected ? { ...email, category } : email
  }
  const { last } = shown
  return {
    ...shown,
    items: shown.items.map(change),
    last: { ...last, run: { ...last.run, ...counts } },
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

/** What a search has found isn't rated. */
export const correctionsOf = (isSearch: boolean) =>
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
export const isAtWork = ({ status }: ReportRun) => status === 'queued' || status === 'running'

const SEARCHED = ['name', 'email', 'subject', 'date_from', 'date_to']

/** "24 newest unread checked of 64 in scope" */
export function headlineOf(run: ReportRun): string {
  const { status, requested_count: asked, fetched_count: fetched } = run
  if (status === 'failed') return run.stopped ? 'Stop requested' : 'Check could not be completed'
  if (isAtWork(run))
    return isSearch(run)
      ? `Search ${status} · up to ${asked.toLocaleString()} matches`
      : `${asked.toLocaleString()}-message bounded review ${status}`
  const count = fetched.toLocaleString()
  if (isSearch(run)) return `${count} search ${fetched === 1 ? 'match' : 'matches'} saved`
  const filters = filtersOf(run).map(([name]) => name)
  const what = SEARCHED.some((name) => filters.includes(name))
    ? 'matching messages reviewed'
    : 'newest unread checked'
  const total = run.selected_scope_total
  return `${count} ${what}${total ? ` of ${total.toLocaleString()} in scope` : ''}`
}

/** What the user has asked for, in the order of the service. */
export const filtersOf = ({ manual_request: request }: ReportRun): [string, string][] =>
  Object.entries<string>(request?.filters ?? {}).filter(([, value]) => value)

const FILTER_NAMES: Readonly<Record<string, string>> = {
  subject: 'Subject',
  email: 'Address',
  name: 'Name',
  topic: 'Topic',
  description: 'Description',
  date_from: 'From date',
  date_to: 'Through date',
}

export const filterName = (name: string) =>
  (Object.hasOwn(FILTER_NAMES, name) && FILTER_NAMES[name]) || name

/** What the report may not hold, though the mailbox does. */
export function coverageOf(run: ReportRun): string | null {
  if (!run.source_has_more || isAtWork(run) || run.status === 'failed') return null
  if (isSearch(run))
    return run.manual_request
      ? 'More matching mail or unchecked folders may remain. Narrow the filters or run another search; unrelated messages are not included.'
      : 'This search is bounded. Coverage details identify any remaining messages or folders.'
  const total = run.selected_scope_total
  const of = total ? ` from ${total.toLocaleString()} unread in the saved scope` : ''
  return `This is a bounded newest-message window${of}. Ask for a specific sender, subject, or date to search the connected mailbox without triaging the whole backlog.`
}

/** "1.5 KB"; nothing where the size isn't known. */
export const sizeOf = (bytes: number | null | undefined) =>
  typeof bytes === 'number' ? formatBytes(bytes) : ''

/** What finds the email in the user's own mail program. */
export const detailsOf = (email: ReviewedEmail): string =>
  [email.subject, email.from_email, email.received_at, email.mailbox, email.message_id]
    .filter(Boolean)
    .join('\n')

export const senderOf = ({ from_name, from_email }: ReviewedEmail) =>
  from_name || from_email || 'Unknown sender'

/** What the assistant gets to know of the emails in view. */
export const observeReport = (
  run: string,
  items: readonly ReviewedEmail[],
  hasMore: boolean,
  opened: readonly number[],
): IntegrationObservation => ({
  kind: 'email',
  label: `Email report ${run}`,
  total: items.length,
  coverage: hasMore
    ? 'More messages remain in this report.'
    : 'Loaded message page. Message bodies and attachments are not copied into recall.',
  records: items.map((email) => ({
    run_uuid: run,
    item_id: email.id,
    subject: email.subject,
    from_name: email.from_name,
    from_email: email.from_email,
    received_at: email.received_at,
    category: email.category,
    summary: email.summary,
    snippet: email.snippet,
    opened: opened.includes(email.id),
    unread: email.is_unread,
  })),
})
