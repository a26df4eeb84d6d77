import {
  flag,
  id,
  isObjectWithFields,
  list,
  object,
  text,
  textId,
  type Fields,
} from '../../../lib/read.ts'
import { createIdempotentClient } from '../../../lib/retryIds.ts'
import { getSession } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import { convertLocalTimeToUtc } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import {
  requestMailbox,
  readAction,
  readActionResponse,
  readFolder,
  readSettings,
  type MailboxAction,
} from '../mailbox/mailbox.ts'
import type { EmailReference } from './emailChanges.ts'

const readTargets = list(object({ id, name: text }))

const readDetails = object({
  settings: readSettings,
  folders: list(readFolder),
  attachments: list(object({ part: textId, name: text, supported: flag })),
})

export interface ActionOptions {
  folder?: string
  part?: string
  instructions?: string
  project_id?: number
  company_id?: number
}

const toEmailIdFields = ({ reviewUuid, emailId, threadId }: EmailReference) => ({
  run_uuid: reviewUuid,
  item_id: emailId,
  thread_id: threadId,
})

/**
 * Loads what the assistant can do with an email, and the projects and companies to which
 * attachments can be saved.
 */
export async function loadMessageDetailsAndTargets(
  emailReference: EmailReference,
  signal: AbortSignal,
) {
  const details = await requestMailbox('/message/details', {
    method: 'POST',
    json: toEmailIdFields(emailReference),
    signal,
    read: readDetails,
  })
  const targets = await requestMailbox('/targets', {
    signal,
    read: object({ projects: readTargets, companies: readTargets }),
  })
  return { ...details, ...targets }
}
export type MessageDetails = Awaited<ReturnType<typeof loadMessageDetailsAndTargets>>

const idempotentRequest = createIdempotentClient(requestMailbox)

/**
 * Email actions that create something, such as a task, each time they are requested. All other
 * actions only change the state of the email.
 */
const CREATING_ACTIONS: readonly MailboxActionKey[] = [
  'draft',
  'task',
  'service_request',
  'save_attachment',
]

/**
 * Returns the email actions that the user has requested and that haven't finished yet. They are
 * kept in session storage, so that a reply draft, which takes a minute, isn't lost if the user
 * leaves the panel or reloads the page.
 */
const readPendingEmailActions = (): Fields =>
  sessionStore.readJson(getPendingActionsStorageKey(), isObjectWithFields) ?? {}
const getPendingActionsStorageKey = () => `qv:email:orders:${getSession().user?.id}`
const getActionEntryKey = ({ messageKey }: EmailReference, actionKey: MailboxActionKey) =>
  `${actionKey} ${messageKey}`

export const getPendingEmailAction = (
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
): MailboxAction | null =>
  readAction(readPendingEmailActions()[getActionEntryKey(emailReference, actionKey)]) ?? null

/** Stores a requested email action, or removes it from the storage once it has finished. */
export function storeEmailActionUntilFinished(
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
  action: MailboxAction,
): void {
  const hasFinished = ['completed', 'dismissed', 'failed'].includes(action.status)
  if (hasFinished) return removePendingEmailAction(emailReference, actionKey)
  sessionStore.writeJson(getPendingActionsStorageKey(), {
    ...readPendingEmailActions(),
    [getActionEntryKey(emailReference, actionKey)]: action,
  })
}

export function removePendingEmailAction(
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
): void {
  const { [getActionEntryKey(emailReference, actionKey)]: _removed, ...others } =
    readPendingEmailActions()
  sessionStore.writeJson(getPendingActionsStorageKey(), others)
}

export async function requestMailboxAction(
  emailReference: EmailReference,
  actionKey: MailboxActionKey,
  options: ActionOptions,
): Promise<MailboxAction> {
  const send = CREATING_ACTIONS.includes(actionKey)
    ? idempotentRequest.create
    : idempotentRequest.update
  const { action } = await send('/message/action', {
    changedItem: ['action', emailReference],
    json: { ...toEmailIdFields(emailReference), mailbox_action: actionKey, options },
    read: readActionResponse,
  })
  storeEmailActionUntilFinished(emailReference, actionKey, action)
  return action
}

export async function loadMailboxAction(
  id: MailboxAction['id'],
  signal?: AbortSignal,
): Promise<MailboxAction> {
  const { action } = await requestMailbox(path`/actions/${id}`, {
    signal,
    read: readActionResponse,
  })
  return action
}

/**
 * Saves a follow-up reminder for an email. `dueTime` is the value of the date field, in the user's
 * local time.
 */
export async function saveFollowupReminder(
  emailReference: EmailReference,
  direction: string,
  dueTime: string,
): Promise<string> {
  const due_at = convertLocalTimeToUtc(dueTime)
  if (!due_at) throw new Error('Choose a reminder date and time.')
  if (Date.parse(due_at) < Date.now())
    throw new Error('That time has already passed. Choose a later one.')
  const { message } = await idempotentRequest.update('/message/followup', {
    changedItem: ['follow-up', emailReference],
    read: object({ message: text }),
    json: { ...toEmailIdFields(emailReference), direction, due_at },
  })
  return message || 'Follow-up saved.'
}
