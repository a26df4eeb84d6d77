import { flag, id, isFields, list, record, text, textId, type Fields } from '../../../lib/read.ts'
import { createOnce } from '../../../lib/retryIds.ts'
import { session } from '../../../lib/session.ts'
import { sessionStore } from '../../../lib/storage.ts'
import { utcOf } from '../../../lib/time.ts'
import { path } from '../../../lib/urls.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import {
  manageEmail,
  readAction,
  readAnsweredAction,
  readFolder,
  readSettings,
  type MailboxAction,
} from '../mailbox/mailbox.ts'
import type { EmailPlace } from './report.ts'

const readTargets = list(record({ id, name: text }))

const readDetails = record({
  settings: readSettings,
  folders: list(readFolder),
  attachments: list(record({ part: textId, name: text, supported: flag })),
})

export interface ActionOptions {
  folder?: string
  part?: string
  instructions?: string
  project_id?: number
  company_id?: number
}

const named = ({ run, item, threadId }: EmailPlace) => ({
  run_uuid: run,
  item_id: item,
  thread_id: threadId,
})

/** Loads the actions for an email, and where its attachments can be saved. */
export async function loadMessageDetails(place: EmailPlace, signal: AbortSignal) {
  const details = await manageEmail('/message/details', {
    method: 'POST',
    json: named(place),
    signal,
    read: readDetails,
  })
  const targets = await manageEmail('/targets', {
    signal,
    read: record({ projects: readTargets, companies: readTargets }),
  })
  return { ...details, ...targets }
}
export type MessageDetails = Awaited<ReturnType<typeof loadMessageDetails>>

const once = createOnce(manageEmail)

/** These actions create something each time. All others set a state. */
const MAKING: readonly MailboxActionKey[] = ['draft', 'task', 'service_request', 'save_attachment']

/**
 * Unfinished actions for each email. A draft takes a minute and then needs a decision, so they must
 * survive leaving the panel and reloading the page.
 */
const readOrders = (): Fields => sessionStore.readJson(ordersKey(), isFields) ?? {}
const ordersKey = () => `qv:email:orders:${session().user?.id}`
const subjectOf = ({ letter }: EmailPlace, action: MailboxActionKey) => `${action} ${letter}`

export const openOrder = (place: EmailPlace, action: MailboxActionKey): MailboxAction | null =>
  readAction(readOrders()[subjectOf(place, action)]) ?? null

/** `order` is null if the service no longer knows it. */
export function noteOrder(
  place: EmailPlace,
  action: MailboxActionKey,
  order: MailboxAction | null,
): void {
  const { [subjectOf(place, action)]: _before, ...others } = readOrders()
  const isOpen = order && !['completed', 'dismissed', 'failed'].includes(order.status)
  const own = isOpen && { [subjectOf(place, action)]: order }
  sessionStore.writeJson(ordersKey(), { ...others, ...own })
}

export async function orderAction(
  place: EmailPlace,
  mailbox_action: MailboxActionKey,
  options: ActionOptions,
): Promise<MailboxAction> {
  const order = MAKING.includes(mailbox_action) ? once.add : once.set
  const { action } = await order('/message/action', {
    of: ['action', place],
    json: { ...named(place), mailbox_action, options },
    read: readAnsweredAction,
  })
  noteOrder(place, mailbox_action, action)
  return action
}

export async function loadAction(
  id: MailboxAction['id'],
  signal?: AbortSignal,
): Promise<MailboxAction> {
  const { action } = await manageEmail(path`/actions/${id}`, {
    signal,
    read: readAnsweredAction,
  })
  return action
}

/** `due` is the value of the date field, in the user's local time. */
export async function saveFollowup(
  place: EmailPlace,
  direction: string,
  due: string,
): Promise<string> {
  const due_at = utcOf(due)
  if (!due_at) throw new Error('Choose a reminder date and time.')
  if (Date.parse(due_at) < Date.now()) throw new Error('This time has passed. Choose a later one.')
  const { message } = await once.set('/message/followup', {
    of: ['follow-up', place],
    read: record({ message: text }),
    json: { ...named(place), direction, due_at },
  })
  return message || 'Follow-up saved.'
}
