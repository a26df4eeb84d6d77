import { createHttpClient } from '../../lib/http.ts'
import {
  toObjectOrEmpty,
  flag,
  id,
  list,
  optional,
  object,
  text,
  textId,
  type Read,
} from '../../lib/read.ts'
import { path } from '../../lib/urls.ts'

export const readItem = object({
  item_uuid: textId,
  item_kind: text,
  item_state: text,
  provider: text,
  resource_type: text,
  resource_id: text,
  title: text,
  due_at: text,
  observed_at: text,
  reason: text,
  remediation: text,
  summary: toObjectOrEmpty,
  provider_url: text,
})

export type FinanceItem = Read<typeof readItem>

const readApproval = object({
  pending_uuid: textId,
  /** Id of the conversation in which the change was proposed. */
  thread_id: optional(id),
  capability: text,
  provider: text,
  resource_id: text,
  can_approve_in_panel: flag,
})

export type FinanceApproval = Read<typeof readApproval>

/** Requests to a finance provider that failed for the same reason, shown as one group. */
const readFailedRequestGroup = object({
  group_id: textId,
  title: text,
  provider: text,
  reason: text,
  observed_at: text,
  remediation: text,
  members: list(object({ item_uuid: textId, intent: text, status: text })),
  item_uuids: list(textId),
})

export type FailedRequestGroup = Read<typeof readFailedRequestGroup>

const readAttention = object({
  enabled: flag,
  schema_ready: flag,
  permissions: object({ can_view: optional(flag), can_manage_connections: flag }),
  generated_at: text,
  user_timezone: text,
  items: list(readItem),
  approvals: list(readApproval),
  attention_groups: list(readFailedRequestGroup),
  information_notes: list(
    object({ note_id: textId, title: text, message: text, observed_at: text }),
  ),
  connection_warnings: list(object({ provider: text, message: text })),
  recent_activity: list(
    object({
      operation_uuid: textId,
      action: text,
      status: text,
      verification_level: text,
      created_at: text,
    }),
  ),
})

/** Everything that Finance Desk lists. */
export type FinanceAttention = Read<typeof readAttention>

export const request = createHttpClient({
  errorMessageSources: ['error', 'message'],
  fallbackMessage: 'Finance Desk request failed.',
  isSuccess: ({ success }) => success !== false,
})

export const loadFinanceDesk = (signal: AbortSignal) =>
  request('/api/finance/attention', {
    signal,
    read: readAttention,
    fallbackMessage: 'Could not load Finance Desk.',
  })

/** Makes the service reload the data of all providers. */
export const refreshFinanceProviders = () =>
  request('/api/finance/attention/refresh', {
    method: 'POST',
    json: {},
    read: readAttention,
    fallbackMessage: 'Refresh failed.',
  })

export const resolveFinanceItem = (uuid: string, fallback = 'Could not resolve the item.') =>
  request(path`/api/finance/attention/${uuid}/resolve`, {
    method: 'POST',
    json: {},
    treats404AsSuccess: true,
    fallbackMessage: fallback,
  })

export const resolveFinanceGroup = ({ item_uuids }: FailedRequestGroup) =>
  Promise.all(item_uuids.map((uuid) => resolveFinanceItem(uuid, 'Could not resolve the group.')))

export const hasFinanceItemProblem = ({ item_state }: Pick<FinanceItem, 'item_state'>) =>
  item_state === 'failed' || item_state === 'uncertain'
