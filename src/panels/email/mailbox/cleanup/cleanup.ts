import {
  dictionary,
  flag,
  id,
  list,
  optional,
  number,
  object,
  text,
  textId,
  type Read,
} from '../../../../lib/read.ts'
import { createIdempotentClient } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'
import { requestMailbox } from '../mailbox.ts'

/**
 * Reads the cleanup of a mail folder: the service scans the folder, the user reviews the emails in
 * groups, and the service moves the approved ones.
 */
const readCleanupRun = object({
  id,
  status: text,
  /** Identifies the state of the cleanup that the user sees. Sent back with each request. */
  review_token: text,
  folder_label: text,
  inbox: text,
  /** Which emails are scanned. `before` is a timestamp in seconds: newer emails are left out. */
  scope: object({ unread_only: flag, before: optional(number) }),
  scanned: number,
  suggest_categories: flag,
  reviewed: number,
  truncated: flag,
  scan_limit: optional(number),
  /** The last problem. Empty if there is none. */
  error: text,
  /** Explains the `error` in more detail, if the service knows its reason. */
  failure: optional(
    object({ title: text, message: text, steps: list(text), at: text, time_label: text }),
  ),
  approval: optional(object({ action: text, count: number, destination_label: text })),
  /** Number of emails for each `CleanupEmailStatus`. */
  counts: dictionary(number),
  /** Number of moved emails that can still be moved back. */
  recoverable: number,
})
export type CleanupRun = Read<typeof readCleanupRun>

export type CleanupEmailStatus =
  | 'planned'
  | 'moved'
  | 'skipped'
  /** The service doesn't know whether the email was moved. */
  | 'uncertain'
  | 'restore_pending'
  | 'restored'
  | 'restore_failed'

const readGroup = object({
  /** Identifies the group of emails. Can be empty for emails without a sender. */
  key: text,
  label: text,
  sender: text,
  category: text,
  count: number,
  samples: list(object({ subject: text, reason: text, date: text })),
})
export type CleanupGroup = Read<typeof readGroup>

const readDetail = object({
  run: readCleanupRun,
  groups: list(readGroup),
  more: flag,
  issues: list(object({ subject: text, message: text })),
})
export type CleanupDetail = Read<typeof readDetail>

const readMessages = object({
  review_token: text,
  more: flag,
  items: list(object({ id, subject: text, from: text, reason: text })),
})

/**
 * Reads an email from an earlier email review. The user can select it as an example, so that the
 * cleanup looks for similar emails in a folder.
 */
const readExample = object({ item_id: id, run_uuid: textId, from_name: text, subject: text })
export type CleanupExample = Read<typeof readExample>

const STATUS: Readonly<Record<string, string>> = {
  scanning: 'Scanning folder',
  review: 'Ready to review',
  approval: 'Confirm your batch',
  moving: 'Moving approved emails',
  restoring: 'Restoring recorded moves',
  paused: 'Paused',
  attention: 'Needs attention',
  cancelled: 'Cancelled',
  completed: 'Batch finished',
}

export const getCleanupStatusLabel = (status: string) =>
  (Object.hasOwn(STATUS, status) && STATUS[status]) || status

export const isCleanupRunning = (status: string | undefined) =>
  status === 'scanning' || status === 'moving' || status === 'restoring'

export const hasCleanupEnded = (status: string | undefined) =>
  status === 'completed' || status === 'cancelled'

export const CLEANUP_ACTIONS = [
  { value: 'move', label: 'Move to a folder' },
  { value: 'archive', label: 'Archive' },
  { value: 'junk', label: 'Move to Junk' },
  { value: 'trash', label: 'Move to Trash' },
] as const

export type CleanupAction = (typeof CLEANUP_ACTIONS)[number]['value']

export const getCleanupActionLabel = (action: string) =>
  CLEANUP_ACTIONS.find(({ value }) => value === action)?.label

const readListEntry = object({ id, folder_label: text, status: text })

export async function loadMailboxCleanups(uuid: string, signal: AbortSignal) {
  const { runs } = await requestMailbox(path`/inbox/${uuid}/cleanup`, {
    signal,
    read: object({ runs: list(readListEntry) }),
  })
  return runs
}

export const loadEmailCleanup = (cleanupId: number, page: number, signal: AbortSignal) =>
  requestMailbox(path`/cleanup/${cleanupId}`, { query: { page }, signal, read: readDetail })

const idempotentRequest = createIdempotentClient(requestMailbox, 'request_id')

/** Options of a folder scan. */
export interface CleanupScan {
  folder: string
  unread_only: boolean
  older_than_days: number
  suggest_categories: boolean
  example?: Pick<CleanupExample, 'run_uuid' | 'item_id'>
}

/**
 * Starts scanning a folder for emails to clean up. The scan itself doesn't move any. If the response
 * is lost, the next call repeats the request instead of starting a second scan.
 */
export const startCleanupScan = (inboxUuid: string, scan: CleanupScan) =>
  idempotentRequest.create(path`/inbox/${inboxUuid}/cleanup`, { json: scan, read: readDetail })

/** Sends the selected emails to the service, which then asks the user to approve moving them. */
export const prepareCleanupBatch = ({ id, review_token }: CleanupRun, batch: object) =>
  requestMailbox(path`/cleanup/${id}/prepare`, {
    method: 'POST',
    json: { review_token, ...batch },
    read: readDetail,
  })

export type CleanupCommand = 'pause' | 'resume' | 'cancel' | 'edit' | 'approve' | 'restore'

/**
 * Changes the state of a folder's cleanup, for example pauses it. Requests that move emails also
 * tell the service that the user has approved this.
 */
export const sendCleanupCommand = ({ id, review_token }: CleanupRun, command: CleanupCommand) =>
  requestMailbox(path`/cleanup/${id}/control`, {
    method: 'POST',
    json: {
      action: command,
      review_token,
      acknowledged: command === 'approve' || command === 'restore',
    },
    read: readDetail,
  })

export const loadCleanupGroupMessages = (
  cleanup: CleanupRun,
  group: string,
  page: number,
  signal: AbortSignal,
) =>
  requestMailbox(path`/cleanup/${cleanup.id}/items`, {
    query: { group, page },
    signal,
    read: readMessages,
  })

export async function findCleanupExampleEmails(inboxUuid: string, search: string) {
  const { examples } = await requestMailbox(path`/inbox/${inboxUuid}/cleanup/examples`, {
    query: { search },
    read: object({ examples: list(readExample) }),
  })
  return examples
}
