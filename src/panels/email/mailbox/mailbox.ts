import { announce } from '../../../lib/events.ts'
import { createClient, type CallOptions } from '../../../lib/http.ts'
import { path } from '../../../lib/urls.ts'
import type { MailboxActionKey } from './actions.tsx'

const request = createClient({
  base: '/api/email-management',
  errors: ['message'],
  fallback: 'Could not finish this email operation.',
})

/** Whatever was changed in a mailbox, its controls, the preferences and the dashboard hear of it. */
export async function manageEmail<Answer = Record<string, unknown>>(
  address: string,
  options: CallOptions = {},
): Promise<Answer> {
  const answer = await request<Answer>(address, options)
  if (options.method && options.method !== 'GET') announce('quorvin:email-preferences-updated')
  return answer
}

/** An answer that lacks what it is about is none: `{ ...holding('action') }`. */
export const holding = (name: string) => ({
  accept: (answer: Record<string, unknown>) => Boolean(answer[name]),
})

export type PermissionMode = 'off' | 'ask' | 'automatic'

export const PERMISSION_MODES = [
  { value: 'off', label: 'Off' },
  { value: 'ask', label: 'Ask me first' },
  { value: 'automatic', label: 'Automatic' },
] as const satisfies readonly { value: PermissionMode; label: string }[]

export type Permissions = { readonly [Action in MailboxActionKey]?: PermissionMode }

/** A folder as the provider names it, and as people do. */
export interface MailFolder {
  value: string
  label: string
}

export interface InboxSummary {
  uuid: string
  label: string
}

export interface InboxSettings {
  connection_uuid: string
  provider: string
  /** Whether Microsoft lets mail be changed at all. */
  can_manage_mailbox?: boolean
  /** What holds now. */
  permissions?: Permissions
  /** What the user has chosen, where that differs. */
  saved_permissions?: Permissions
  /** By kind: `archive`, `junk`, `trash`, `drafts`, `sent`. */
  folders?: Readonly<Record<string, string>>
  writing_style?: string
  version?: number
  /** Missing where the inbox offers all actions. */
  allowed_actions?: readonly string[]
  consent_valid?: Readonly<Record<string, boolean>>
  consent_warnings?: Readonly<Record<string, string>>
  last_error?: string | null
  last_checked_at?: string | null
}

export interface MailboxAction {
  id: number
  action: string
  status: string
  /** Names the state that a decision is made on. */
  approval_token: string
  subject?: string | null
  summary?: string | null
  sender?: string | null
  updated_at?: string | null
  content?: string | null
  folder?: string | null
  attachment_name?: string | null
  project_name?: string | null
  company_name?: string | null
  error?: string | null
  result?: { message?: string } | null
  message?: string | null
}

export const ACTION_STATUS: Readonly<Record<string, string>> = {
  pending: 'Needs your approval',
  queued_draft: 'Queued for drafting',
  composing: 'Preparing draft',
  working: 'Working',
  uncertain: 'Check the result',
  failed: 'Needs attention',
  completed: 'Completed',
  dismissed: 'Dismissed',
}

export const statusLabel = (status: string) =>
  Object.hasOwn(ACTION_STATUS, status) ? ACTION_STATUS[status] : status

/** The service still works on it. */
export const isUnderWay = ({ status }: MailboxAction) =>
  ['queued_draft', 'composing', 'working'].includes(status)

export interface RuleStep {
  /** `skip`, `alert` or an action of the mailbox. */
  action: string
  folder?: string
  instructions?: string
}

export interface EmailRule {
  id?: number
  name: string
  active: boolean
  scope?: 'selected' | 'all'
  criteria: RuleCriteria
  actions: readonly RuleStep[]
}

export interface RuleCriteria {
  meaning?: string
  example?: string
  sender?: string
  domain?: string
  company?: string
  topic?: string
  contact_id?: number
}

export interface ReplyFollowup {
  id: number
  direction: string
  subject: string
  correspondent: string
  due_at: string
}

export interface InboxControls {
  settings: InboxSettings
  pending: readonly MailboxAction[]
  rules: readonly EmailRule[]
  followups: readonly ReplyFollowup[]
  actions: readonly MailboxAction[]
  /** Where older activity goes on; empty when there is none. */
  next_before: string | number
}

export async function loadInbox(
  uuid: string,
  signal: AbortSignal,
  before?: string | number,
): Promise<InboxControls> {
  const answer = await manageEmail<Partial<InboxControls>>(path`/inbox/${uuid}`, {
    signal,
    ...(before && { query: { before } }),
    ...holding('settings'),
  })
  return {
    settings: { connection_uuid: uuid, provider: '', ...answer.settings },
    pending: answer.pending ?? [],
    rules: answer.rules ?? [],
    followups: answer.followups ?? [],
    actions: answer.actions ?? [],
    next_before: answer.next_before ?? '',
  }
}

export interface InboxFolders {
  folders: readonly MailFolder[]
  /** What the service suggests for each kind. */
  defaults: Readonly<Record<string, string>>
}

export async function loadInboxFolders(uuid: string, signal: AbortSignal): Promise<InboxFolders> {
  const { folders, defaults } = await manageEmail<Partial<InboxFolders>>(
    path`/inbox/${uuid}/folders`,
    { signal },
  )
  return { folders: folders ?? [], defaults: defaults ?? {} }
}

export type Decision = 'approve' | 'dismiss' | { content: string }

export async function decide(
  { id, approval_token }: MailboxAction,
  decision: Decision,
): Promise<MailboxAction> {
  const isText = typeof decision === 'object'
  const { action } = await manageEmail<{ action: MailboxAction }>(
    isText ? path`/actions/${id}/draft` : path`/actions/${id}/${decision}`,
    {
      method: isText ? 'PATCH' : 'POST',
      json: { ...(isText && decision), approval_token },
      ...holding('action'),
    },
  )
  return action
}
