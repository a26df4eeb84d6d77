import { announce } from '../../../lib/events.ts'
import { wrapClient, createClient } from '../../../lib/http.ts'
import {
  anyId,
  dictionary,
  flag,
  idAsIs,
  list,
  maybe,
  number,
  oneOf,
  record,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { MailboxActionKey } from './actions.tsx'

const request = createClient({
  base: '/api/email-management',
  errors: ['message'],
  fallback: 'Could not finish this email operation.',
  // Beside what was ordered it tells how that has ended: whoever took it for a refusal would order once more.
  accept: ({ action, run, style, success }) => Boolean(action ?? run ?? style) || success !== false,
})

/** Whatever was changed in a mailbox, its controls, the preferences and the dashboard hear of it. */
export const manageEmail = wrapClient(request, async (call, { method = 'GET' }) => {
  const answer = await call()
  if (method !== 'GET') announce('quorvin:email-preferences-updated')
  return answer
})

/** An answer that lacks what it is about is none: `{ ...requiring('settings') }`. */
const requiring = (name: string) => ({
  accept: (answer: Record<string, unknown>) => Boolean(answer[name]),
})

export type PermissionMode = 'off' | 'ask' | 'automatic'

export const PERMISSION_MODES = [
  { value: 'off', label: 'Off' },
  { value: 'ask', label: 'Ask me first' },
  { value: 'automatic', label: 'Automatic' },
] as const satisfies readonly { value: PermissionMode; label: string }[]

export type Permissions = { readonly [Action in MailboxActionKey]?: PermissionMode }

const readPermissions = dictionary(oneOf('off', 'ask', 'automatic'))

/** A folder as the provider names it, and as people do. */
export const readFolder = record({ value: textId, label: text })
export type MailFolder = Read<typeof readFolder>

/** They go back as a whole. */
export const readSettings = record({
  connection_uuid: text,
  provider: text,
  /** Whether Microsoft lets mail be changed at all. */
  can_manage_mailbox: flag,
  /** What holds now. */
  permissions: readPermissions,
  /** What the user has chosen, where that differs. */
  saved_permissions: maybe(readPermissions),
  /** By kind: `archive`, `junk`, `trash`, `drafts`, `sent`. */
  folders: dictionary(text),
  writing_style: text,
  version: number,
  /** Null where the inbox offers all actions. */
  allowed_actions: maybe(list(text)),
  consent_valid: dictionary(flag),
  consent_warnings: dictionary(text),
  last_error: text,
  last_checked_at: text,
})
export type InboxSettings = Read<typeof readSettings>

/** What a write answers with the settings as they are now. */
export const answersSettings = {
  ...requiring('settings'),
  read: record({ settings: readSettings }),
}

export const readAction = record({
  id: anyId,
  action: text,
  status: text,
  /** Names the state that a decision is made on. */
  approval_token: text,
  subject: text,
  summary: text,
  sender: text,
  updated_at: text,
  content: text,
  folder: text,
  attachment_name: text,
  project_name: text,
  company_name: text,
  error: text,
  result: record({ message: text }),
  message: text,
})
export type MailboxAction = Read<typeof readAction>

export const readAnsweredAction = record({ action: readAction })

const ACTION_STATUS: Readonly<Record<string, string>> = {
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
export const isRunning = ({ status }: MailboxAction) =>
  ['queued_draft', 'composing', 'working'].includes(status)

const readStep = record({
  /** `skip`, `alert` or an action of the mailbox. */
  action: text,
  folder: maybe(text),
  instructions: maybe(text),
})
type StoredStep = Read<typeof readStep>
export type RuleStep = Pick<StoredStep, 'action'> & Partial<StoredStep>

export const readCriteria = record({
  meaning: text,
  example: text,
  sender: text,
  domain: text,
  company: text,
  topic: text,
  contact_id: number,
})

const readRule = record({
  id: idAsIs,
  name: text,
  active: flag,
  /** Null until somebody chooses. */
  scope: maybe(oneOf('selected', 'all')),
  criteria: readCriteria,
  actions: list(readStep),
})

/** A new one has no id yet. */
export interface EmailRule extends Omit<Read<typeof readRule>, 'id' | 'actions'> {
  id?: number | string
  actions: readonly RuleStep[]
}

const readFollowup = record({
  id: anyId,
  direction: text,
  subject: text,
  correspondent: text,
  due_at: text,
})
export type ReplyFollowup = Read<typeof readFollowup>

const ACTIVITY = {
  actions: list(readAction),
  /** Where older activity goes on; empty when there is none. */
  next_before: text,
}
const readActivity = record(ACTIVITY)

const readControls = record({
  ...ACTIVITY,
  settings: readSettings,
  pending: list(readAction),
  rules: list(readRule),
  followups: list(readFollowup),
})
export type InboxControls = Read<typeof readControls>

export async function loadInbox(uuid: string, signal: AbortSignal) {
  const controls = await manageEmail(path`/inbox/${uuid}`, {
    signal,
    ...requiring('settings'),
    read: readControls,
  })
  return { ...controls, settings: { ...controls.settings, connection_uuid: uuid } }
}

export const loadOlderActivity = (uuid: string, before: string) =>
  manageEmail(path`/inbox/${uuid}`, { query: { before }, read: readActivity })

const readFolders = record({
  folders: list(readFolder),
  /** What the service suggests for each kind. */
  defaults: dictionary(text),
})
export type InboxFolders = Read<typeof readFolders>

export const loadInboxFolders = (uuid: string, signal: AbortSignal) =>
  manageEmail(path`/inbox/${uuid}/folders`, { signal, read: readFolders })

export type Decision = 'approve' | 'dismiss' | { content: string }

export async function decide(
  { id, approval_token }: MailboxAction,
  decision: Decision,
): Promise<MailboxAction> {
  const isText = typeof decision === 'object'
  const { action } = await manageEmail(
    isText ? path`/actions/${id}/draft` : path`/actions/${id}/${decision}`,
    {
      method: isText ? 'PATCH' : 'POST',
      json: { ...(isText && decision), approval_token },
      read: readAnsweredAction,
    },
  )
  return action
}
