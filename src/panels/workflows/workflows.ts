import { createHttpClient, getDefaultErrorMessageOptions } from '../../lib/http.ts'
import {
  anyId,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  type Read,
  type Reader,
} from '../../lib/read.ts'
import { createIdempotentClient } from '../../lib/retryIds.ts'
import { path } from '../../lib/urls.ts'

/** Company services that a workflow can send records to. */
export const SERVICES = ['crm', 'calendar', 'ticketing'] as const
export type ServiceKey = (typeof SERVICES)[number]

const readDestination = object({
  provider: text,
  label: text,
  target_name: text,
  /** Status of the destination. It is "ready" if workflows can send records there. */
  status: text,
  status_text: text,
  setup_action: text,
  action_label: text,
})

export type WorkflowDestination = Read<typeof readDestination>
export type Destinations = Partial<Record<ServiceKey, WorkflowDestination | null>>

const readSubscribers = object({
  roles: list(text),
  users: list(object({ id, name: text })),
})

export type SubscriberSet = Read<typeof readSubscribers>

/** Roles whose members can be subscribed to a workflow all at once. */
export const ROLES: Readonly<Record<string, string>> = { admin: 'All Admins', staff: 'All Staff' }

/**
 * Reads a count. The service omits counts of 0, and sends null if it couldn't determine the count.
 */
const count: Reader<number | null> = (value) => (value === undefined ? 0 : optional(number)(value))

const readLog = object({
  id: anyId,
  status: text,
  from_name: text,
  from: text,
  subject: text,
  started_at: text,
  steps: list(object({ step: text, success: flag })),
  lead_created_id: text,
  email_sent: flag,
  calendar_event_id: text,
  error_message: text,
  duration_sec: optional(number),
  notification_only: flag,
  crm_summary: text,
})

export type WorkflowLog = Read<typeof readLog>

const readWorkflow = object({
  id,
  slug: text,
  name: text,
  description: text,
  trigger_type: text,
  trigger_config: object({ inbox: text, subject_contains: list(text) }),
  is_active: flag,
  steps: list(object({ id: text, name: text })),
  subscribers: readSubscribers,
  eligible_recipients: optional(number),
  stats: object({
    total_runs: count,
    completed: count,
    failed: count,
    leads_created: count,
    emails_sent: count,
  }),
  recent_logs: list(readLog),
})

export type Workflow = Read<typeof readWorkflow>

const readBriefing = object({
  subscribers: readSubscribers,
  total_7d: count,
  completed_7d: count,
  last_sent_at: text,
})

export type Briefing = Read<typeof readBriefing>

const readOverview = object({
  workflows: list(readWorkflow),
  sources: object({
    crm: optional(readDestination),
    calendar: optional(readDestination),
    ticketing: optional(readDestination),
  }),
  intake: object({ address: text }),
  personal_calendar_source: optional(readDestination),
  personal_calendar_ready: flag,
  personal_calendar: text,
  briefings: object({ morning: readBriefing, afternoon: readBriefing }),
  voicemail: object({
    ready: flag,
    subscribers: readSubscribers,
    stats: object({
      total: count,
      new_lead: count,
      client_call: count,
      support_request: count,
      spam_sales: count,
    }),
  }),
})

export type WorkflowsOverview = Read<typeof readOverview>

const readLogs = object({
  workflow: object({ name: text }),
  logs: list(readLog),
  pagination: object({ page: number, total_pages: number, total: number }),
})

const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Failed to load workflows',
})
const idempotentRequest = createIdempotentClient(request)
const isSuccessfulResponse = (body: Record<string, unknown>) => body['success'] === true

export const loadWorkflowsOverview = (signal?: AbortSignal) =>
  request('/api/admin/workflows/data', { signal, read: readOverview })

export async function setWorkflowActive(workflowId: number, isActive: boolean): Promise<boolean> {
  const { is_active } = await request(path`/admin/workflows/${workflowId}/toggle`, {
    method: 'POST',
    json: { is_active: isActive },
    isSuccess: isSuccessfulResponse,
    ...getDefaultErrorMessageOptions('Toggle failed'),
  })
  return is_active === undefined ? isActive : flag(is_active)
}

const readMessage = object({ message: text })

/** Sends the briefing to all subscribers immediately. */
export async function sendBriefing(kind: 'morning' | 'afternoon'): Promise<string> {
  const endpoint = kind === 'morning' ? 'run-briefing' : 'run-afternoon-briefing'
  const { message } = await idempotentRequest.create(`/admin/workflows/${endpoint}`, {
    isSuccess: isSuccessfulResponse,
    read: readMessage,
    ...getDefaultErrorMessageOptions('Send failed'),
  })
  return message || 'Briefing sent'
}

const readRun = object({
  results: object({ checked: number, matched: number, executed: number }),
})

export async function runWorkflowsOnInbox() {
  const { results } = await request('/admin/workflows/run-now', {
    method: 'POST',
    isSuccess: (body) => isSuccessfulResponse(body) && body['results'],
    read: readRun,
    ...getDefaultErrorMessageOptions('Run failed'),
  })
  return results
}

export async function loadWorkflowLogs(workflowId: number, page: number, signal?: AbortSignal) {
  const response = await request(path`/api/admin/workflows/${workflowId}/logs`, {
    query: { page },
    signal,
    read: readLogs,
    fallbackMessage: 'Failed to load logs',
  })
  return {
    ...response,
    items: response.logs,
    hasMore: response.pagination.page < response.pagination.total_pages,
  }
}

const readSubscriberChoices = object({
  eligible_users: list(object({ id, name: text, email: text, role: text })),
  subscribers: list(object({ user_id: optional(id), role: text })),
})

export type SubscriberChoices = Read<typeof readSubscriberChoices>

export const loadWorkflowSubscribers = (workflowSlug: string, signal?: AbortSignal) =>
  request(path`/api/workflows/${workflowSlug}/subscribers`, {
    signal,
    read: readSubscriberChoices,
    fallbackMessage: 'Failed to load',
  })

export const saveWorkflowSubscribers = (
  workflowSlug: string,
  selectedSubscribers: { user_ids: number[]; roles: string[] },
) =>
  request(path`/api/workflows/${workflowSlug}/subscribers`, {
    method: 'POST',
    json: selectedSubscribers,
    isSuccess: isSuccessfulResponse,
    ...getDefaultErrorMessageOptions('Save failed'),
  })
