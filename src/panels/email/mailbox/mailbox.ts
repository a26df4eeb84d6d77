import { emitAppEvent } from '../../../lib/events.ts'
import { wrapHttpClient, createHttpClient } from '../../../lib/http.ts'
import {
  anyId,
  dictionary,
  flag,
  list,
  optional,
  number,
  oneOf,
  object,
  text,
  textId,
  type Read,
} from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'
import type { MailboxActionKey } from './actions.tsx'
import { readRule } from './rules/emailRules.ts'

const request = createHttpClient({
  base: '/api/email-management',
  errorMessageSources: ['message'],
  fallbackMessage: 'Could not finish this email operation.',
  // A response that contains the requested record counts as a success, even if the assistant's
  // action in the mailbox has failed. With an error message, users would request the action again.
  isSuccess: ({ action, run, style, success }) =>
    Boolean(action ?? run ?? style) || success !== false,
})

/**
 * Sends a request about a connected mailbox. After a change, also notifies the mailbox settings,
 * the email preferences and the dashboard.
 */
export const requestMailbox = wrapHttpClient(request, async (call, { method = 'GET' }) => {
  const answer = await call()
  if (method !== 'GET') emitAppEvent('quorvin:email-preferences-updated')
  return answer
})

/** Use this as `isSuccess` to treat a response without settings as an error. */
const hasSettings = ({ settings }: Record<string, unknown>) => Boolean(settings)

export type PermissionMode = 'off' | 'ask' | 'automatic'

export const PERMISSION_MODES = [
  { value: 'off', label: 'Off' },
  { value: 'ask', label: 'Ask me first' },
  { value: 'automatic', label: 'Automatic' },
] as const satisfies readonly { value: PermissionMode; label: string }[]

export type Permissions = { readonly [Action in MailboxActionKey]?: PermissionMode }

const readPermissions = dictionary(oneOf('off', 'ask', 'automatic'))

/**
 * Reads a mail folder. `value` is the email provider's id of the folder, and `label` its readable
 * name.
 */
export const readFolder = object({ value: textId, label: text })
export type MailFolder = Read<typeof readFolder>

/** Reads the settings of an inbox. When the user saves them, all fields are sent back. */
export const readSettings = object({
  connection_uuid: text,
  provider: text,
  /** Whether Microsoft allows changes to the mailbox. */
  can_manage_mailbox: flag,
  /** What the assistant can currently do in the inbox. */
  permissions: readPermissions,
  /**
   * The permissions that the user has saved. They can differ from `permissions`, which applies if
   * this is null.
   */
  saved_permissions: optional(readPermissions),
  /**
   * The folders to which the assistant moves emails. The keys are `archive`, `junk`, `trash`,
   * `drafts` and `sent`.
   */
  folders: dictionary(text),
  writing_style: text,
  version: number,
  /** Keys of the actions that the inbox supports. Null if it supports all of them. */
  allowed_actions: optional(list(text)),
  consent_valid: dictionary(flag),
  consent_warnings: dictionary(text),
  last_error: text,
  last_checked_at: text,
})
export type InboxSettings = Read<typeof readSettings>

/** Options for requests that return the updated settings of an inbox. */
export const settingsResponse = {
  isSuccess: hasSettings,
  read: object({ settings: readSettings }),
}

export const readAction = object({
  id: anyId,
  action: text,
  status: text,
  /**
   * Identifies the version of the assistant's action that the user sees. Sent back when the user
   * approves or dismisses it.
   */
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
  result: object({ message: text }),
  message: text,
})
export type MailboxAction = Read<typeof readAction>

export const readActionResponse = object({ action: readAction })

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

export const getMailboxActionStatusLabel = (status: string) =>
  Object.hasOwn(ACTION_STATUS, status) ? ACTION_STATUS[status] : status

/**
 * Returns whether the service is still working on an action in a mailbox, such as writing a reply
 * draft.
 */
export const isMailboxActionRunning = ({ status }: MailboxAction) =>
  ['queued_draft', 'composing', 'working'].includes(status)

const readFollowup = object({
  id: anyId,
  direction: text,
  subject: text,
  correspondent: text,
  due_at: text,
})
export type ReplyFollowup = Read<typeof readFollowup>

const ACTIVITY = {
  actions: list(readAction),
  /** Where the next page of older actions starts. Empty if there are none. */
  next_before: text,
}
const readActivity = object(ACTIVITY)

const readControls = object({
  ...ACTIVITY,
  settings: readSettings,
  pending: list(readAction),
  rules: list(readRule),
  followups: list(readFollowup),
})
export type InboxControls = Read<typeof readControls>

export async function loadInboxControls(mailboxUuid: string, signal: AbortSignal) {
  const controls = await requestMailbox(path`/inbox/${mailboxUuid}`, {
    signal,
    isSuccess: hasSettings,
    read: readControls,
  })
  return { ...controls, settings: { ...controls.settings, connection_uuid: mailboxUuid } }
}

export const loadOlderMailboxActivity = (mailboxUuid: string, before: string) =>
  requestMailbox(path`/inbox/${mailboxUuid}`, { query: { before }, read: readActivity })

const readFolders = object({
  folders: list(readFolder),
  /** Suggested destination folders, with the same keys as `folders` in the settings. */
  defaults: dictionary(text),
})
export type InboxFolders = Read<typeof readFolders>

export const loadInboxFolders = (mailboxUuid: string, signal: AbortSignal) =>
  requestMailbox(path`/inbox/${mailboxUuid}/folders`, { signal, read: readFolders })

export async function approveOrDismissAction(
  { id, approval_token }: MailboxAction,
  decision: 'approve' | 'dismiss',
): Promise<MailboxAction> {
  const { action } = await requestMailbox(path`/actions/${id}/${decision}`, {
    method: 'POST',
    json: { approval_token },
    read: readActionResponse,
  })
  return action
}

/** Saves the text of a reply draft that the user has edited before approving it. */
export async function saveReplyDraft(
  { id, approval_token }: MailboxAction,
  content: string,
): Promise<MailboxAction> {
  const { action } = await requestMailbox(path`/actions/${id}/draft`, {
    method: 'PATCH',
    json: { content, approval_token },
    read: readActionResponse,
  })
  return action
}
