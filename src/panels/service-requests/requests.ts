import type { RequestView } from '../../kit/panels/index.ts'
import { createHttpClient } from '../../lib/http.ts'
import {
  dictionary,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'
import { isSuccessfulResponse, readAlert } from './settings.ts'

const readSyncState = object({ synced: flag, provider: text })

/** Integrations to which a request was copied, and whether someone has replied to it. */
const readIntegrations = object({
  calendar: readSyncState,
  ticketing: readSyncState,
  crm: readSyncState,
  reply: object({ sent: flag, method: text }),
})

export type RequestIntegrations = Read<typeof readIntegrations>

const readActivity = object({
  id,
  user_name: text,
  action: text,
  new_value: text,
  notes: text,
  created_at: text,
})

export type RequestActivity = Read<typeof readActivity>

export const getUnseenActivity = (
  activity: RequestActivity[],
  seenActivity: RequestActivity[],
): RequestActivity[] =>
  activity.filter(({ id: entryId }) => seenActivity.every((other) => other.id !== entryId))

const readRequest = object({
  id,
  request_type: text,
  status: text,
  priority: text,
  subject: text,
  description: text,
  source: text,
  source_reference_type: text,
  client_name: text,
  client_phone: text,
  client_email: text,
  created_at: text,
  /** Empty if the request is unread. */
  read_at: text,
  is_spam: flag,
  /** Color that shows how long the request has been waiting, for example "red". */
  age_indicator: text,
  assigned_staff_name: text,
  preferred_date: text,
  preferred_time: text,
  confirmed_date: text,
  confirmed_time: text,
  services_requested: text,
  budget_range: text,
  quote_amount: optional(number),
  integrations: optional(readIntegrations),
  activity: list(readActivity),
  /** The alert for this request. Only used if `reception_alerts` in the settings has none for it. */
  reception: optional(readAlert),
})

export type ServiceRequest = Read<typeof readRequest>

const summaryFields = {
  open: optional(number),
  urgent: number,
  resolved_this_week: optional(number),
}

const readSummary = object(summaryFields)

export type RequestSummary = Read<typeof readSummary>

const readOverview = object({
  ...summaryFields,
  total: optional(number),
  unread: optional(number),
  spam: optional(number),
  types: dictionary(object({ unread: optional(number), total: optional(number) })),
})

export interface RequestFilters {
  status: 'open' | 'resolved' | 'all'
  sort: SortKey
  direction: 'asc' | 'desc'
  search: string
  urgent: boolean
}

export const DEFAULT_FILTERS: RequestFilters = {
  status: 'open',
  sort: 'date',
  direction: 'desc',
  search: '',
  urgent: false,
}

export type SortKey = 'date' | 'name' | 'phone' | 'email' | 'type' | 'priority'

export const VIEWS: { value: RequestView; label: string }[] = [
  { value: 'home', label: 'Home' },
  { value: 'unread', label: 'Unread' },
  { value: 'appointment', label: 'Appointments' },
  { value: 'support', label: 'Support' },
  { value: 'quote', label: 'Quotes' },
  { value: 'general_inquiry', label: 'Inquiries' },
  { value: 'staff_message', label: 'Staff' },
  { value: 'unknown_callers', label: 'Unknown' },
  { value: 'spam', label: 'Spam' },
  { value: 'settings', label: 'Settings' },
  { value: 'help', label: 'Help' },
]

/** The views of the inbox that show only one type of request. They have the names of these types. */
const REQUEST_TYPE_VIEWS: readonly RequestView[] = [
  'appointment',
  'support',
  'quote',
  'general_inquiry',
  'staff_message',
]

export const isRequestTypeView = (view: RequestView): boolean => REQUEST_TYPE_VIEWS.includes(view)

/** Returns whether a view of the inbox contains a list of requests. */
export const hasRequestList = (view: RequestView): boolean =>
  isRequestTypeView(view) || view === 'unread' || view === 'spam'

const CLOSED_STATUSES = new Set(['resolved', 'completed', 'cancelled'])
export const isRequestClosed = ({ status }: ServiceRequest): boolean => CLOSED_STATUSES.has(status)

/** Returns the query parameters for a view, in the order that the service expects. */
export function getServiceRequestListQuery(view: RequestView, filters: RequestFilters) {
  const { sort, direction, search, urgent, status } = filters
  return {
    sort,
    direction,
    search: search.trim() || undefined,
    priority: urgent ? 'urgent' : undefined,
    ...(view === 'home' && { overview: 1 }),
    ...(view === 'unread' && { unread_only: 1 }),
    ...(view === 'spam' && { is_spam: 1 }),
    ...(!['home', 'unread', 'spam'].includes(view) && { status }),
    ...(isRequestTypeView(view) && { type: view }),
  }
}

const sendHttpRequest = createHttpClient({
  errorMessageSources: ['error'],
  fallbackMessage: 'This change could not be saved.',
  isSuccess: isSuccessfulResponse,
  logPrefix: '[ServiceRequests]',
})

const readList = object({
  requests: list(readRequest),
  summary: readSummary,
  overview: optional(readOverview),
})

export type RequestList = Read<typeof readList>

export async function loadServiceRequests(
  query: ReturnType<typeof getServiceRequestListQuery>,
  signal: AbortSignal,
): Promise<RequestList> {
  const fallback = 'Could not load service requests. Please try again.'
  const response = await sendHttpRequest('/api/service-requests', {
    query,
    signal,
    errorMessageSources: [],
    fallbackMessage: fallback,
    read: readList,
  })
  if (query.overview && !response.overview) throw new Error(fallback)
  // The overview contains the same counts as the summary, and more.
  return { ...response, summary: response.overview ?? response.summary }
}

export async function loadServiceRequest(
  id: number,
  signal?: AbortSignal,
): Promise<ServiceRequest> {
  const response = await sendHttpRequest(path`/api/service-requests/${id}`, {
    // Don't use the browser's cache. While a browser loads a URL into its cache, a save to the same
    // URL has to wait for up to 20 seconds.
    cache: 'no-store',
    signal,
    fallbackMessage: 'Could not open this request.',
    read: object({ request: readRequest }),
  })
  return response.request
}

export type MarkAction = 'mark-read' | 'mark-unread' | 'mark-spam' | 'unmark-spam' | 'archive'

/** Questions that the user has to confirm before a request is marked as spam or archived. */
export const CONFIRM_QUESTIONS: Partial<Record<MarkAction, string>> = {
  'mark-spam':
    'Mark as spam and send future requests from this email or phone number straight to Spam?',
  archive: 'Archive this request? This soft-deletes it — gone from every tab.',
}

export const markServiceRequestAs = (id: number, action: MarkAction) =>
  sendHttpRequest(path`/api/service-requests/${id}/${action}`, { method: 'POST' })

export const changeServiceRequest = (
  id: number,
  change: Partial<Pick<ServiceRequest, 'status' | 'priority'>>,
) => sendHttpRequest(path`/api/service-requests/${id}`, { method: 'PUT', json: change })

/** Sends requests that must not run twice, such as replies. Retries reuse the request id. */
export const idempotentRequest = createIdempotentClient(sendHttpRequest)

export const confirmAppointment = (id: number, date: string, time: string) =>
  idempotentRequest.update(path`/api/service-requests/${id}/confirm`, {
    json: { confirmed_date: date, confirmed_time: time },
    errorMessageSources: ['error', 'message'],
    fallbackMessage: 'The appointment could not be confirmed.',
  })

export const sendReplyToRequest = (id: number, message: string) =>
  idempotentRequest.create(path`/api/service-requests/${id}/respond`, {
    json: { message, method: 'email' },
    errorMessageSources: ['error', 'message'],
    fallbackMessage: 'Your response could not be sent.',
  })
