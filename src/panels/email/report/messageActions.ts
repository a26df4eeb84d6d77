import { createOnce } from '../../../lib/retryIds.ts'
import { path } from '../../../lib/urls.ts'
import type { MailboxActionKey } from '../mailbox/actions.tsx'
import {
  holding,
  manageEmail,
  type InboxSettings,
  type MailboxAction,
  type MailFolder,
} from '../mailbox/mailbox.ts'
import type { EmailPlace } from './report.ts'

export interface MessageDetails {
  settings: Pick<InboxSettings, 'allowed_actions' | 'permissions'>
  folders: readonly MailFolder[]
  attachments: readonly { part: string; name: string; supported: boolean }[]
  projects: readonly Target[]
  companies: readonly Target[]
}

interface Target {
  id: number
  name: string
}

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

export async function loadMessageDetails(
  place: EmailPlace,
  signal: AbortSignal,
): Promise<MessageDetails> {
  const details = await manageEmail<Partial<MessageDetails>>('/message/details', {
    method: 'POST',
    json: named(place),
    signal,
  })
  const targets = await manageEmail<Partial<MessageDetails>>('/targets', { signal })
  return {
    settings: details.settings ?? {},
    folders: details.folders ?? [],
    attachments: details.attachments ?? [],
    projects: targets.projects ?? [],
    companies: targets.companies ?? [],
  }
}

const once = createOnce(manageEmail)

export async function orderAction(
  place: EmailPlace,
  mailbox_action: MailboxActionKey,
  options: ActionOptions,
): Promise<MailboxAction> {
  const { action } = await once<{ action: MailboxAction }>('/message/action', {
    json: { ...named(place), mailbox_action, options },
    ...holding('action'),
  })
  return action
}

export async function loadAction(id: number, signal?: AbortSignal): Promise<MailboxAction> {
  const { action } = await manageEmail<{ action: MailboxAction }>(path`/actions/${id}`, {
    signal,
    ...holding('action'),
  })
  return action
}

/** `due` is what the field says, in the user's own time. */
export async function saveFollowup(
  place: EmailPlace,
  direction: string,
  due: string,
): Promise<string> {
  const date = new Date(due)
  if (!due || Number.isNaN(date.getTime())) throw new Error('Choose a reminder date and time.')
  const { message } = await once<{ message?: string }>('/message/followup', {
    json: { ...named(place), direction, due_at: date.toISOString() },
  })
  return message || 'Follow-up saved.'
}
