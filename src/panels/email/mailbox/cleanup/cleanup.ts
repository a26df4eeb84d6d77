import { createOnce } from '../../../../lib/retryIds.ts'
import { path } from '../../../../lib/urls.ts'
import { holding, manageEmail } from '../mailbox.ts'

/** A folder that is tidied: scanned, looked through in groups, and moved in approved batches. */
export interface CleanupRun {
  id: number
  status: string
  /** Names the state that a choice was made in. */
  review_token: string
  folder_label: string
  inbox: string
  /** `before` is in seconds. */
  scope?: { unread_only?: boolean; before?: number | null }
  scanned?: number
  suggest_categories?: boolean
  reviewed?: number
  example_subject?: string | null
  truncated?: boolean
  scan_limit?: number
  error?: string | null
  failure?: {
    title?: string
    message?: string
    steps?: readonly string[]
    at?: string | null
    time_label?: string
  } | null
  approval?: { action: string; count: number; destination_label: string } | null
  counts?: Readonly<Record<string, number>>
  /** How many moved emails can safely be brought back. */
  recoverable?: number
}

export interface CleanupGroup {
  key: string
  label?: string | null
  sender?: string | null
  category?: string | null
  count: number
  samples?: readonly { subject?: string | null; reason?: string | null; date?: string | null }[]
}

export interface CleanupDetail {
  run: CleanupRun
  groups: readonly CleanupGroup[]
  more: boolean
  issues: readonly { subject?: string | null; message?: string | null }[]
}

export interface CleanupMessage {
  id: number
  subject?: string | null
  from?: string | null
  reason?: string | null
}

export interface CleanupMessages {
  review_token: string
  more: boolean
  items: readonly CleanupMessage[]
}

/** An email of an earlier review, to find others like it. */
export interface CleanupExample {
  item_id: number
  run_uuid: string
  from_name: string
  subject: string
}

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

export const cleanupLabel = (status: string) =>
  (Object.hasOwn(STATUS, status) && STATUS[status]) || status

export const isCleaning = (status: string | undefined) =>
  status === 'scanning' || status === 'moving' || status === 'restoring'

export const CLEANUP_ACTIONS = [
  { value: 'move', label: 'Move to a folder' },
  { value: 'archive', label: 'Archive' },
  { value: 'junk', label: 'Move to Junk' },
  { value: 'trash', label: 'Move to Trash' },
] as const

export type CleanupAction = (typeof CLEANUP_ACTIONS)[number]['value']

export const cleanupActionLabel = (action: string) =>
  CLEANUP_ACTIONS.find(({ value }) => value === action)?.label

export type ListedCleanup = Pick<CleanupRun, 'id' | 'folder_label' | 'status'>

export async function loadCleanups(
  uuid: string,
  signal: AbortSignal,
): Promise<readonly ListedCleanup[]> {
  const { runs } = await manageEmail<{ runs?: ListedCleanup[] }>(path`/inbox/${uuid}/cleanup`, {
    signal,
  })
  return runs ?? []
}

const read = ({ run, groups, more, issues }: CleanupDetail): CleanupDetail => ({
  run,
  groups: groups ?? [],
  more: more ?? false,
  issues: issues ?? [],
})

export const loadCleanup = async (id: number, page: number, signal: AbortSignal) =>
  read(await manageEmail(path`/cleanup/${id}`, { query: { page }, signal, ...holding('run') }))

export const writeCleanup = async (address: string, json: object) =>
  read(await manageEmail(address, { method: 'POST', json, ...holding('run') }))

const once = createOnce(manageEmail, 'request_id')

/** Looks through a folder for what could be cleaned up. */
export const startCleanup = async (inbox: string, scan: object) =>
  read(await once(path`/inbox/${inbox}/cleanup`, { json: scan, ...holding('run') }))

export type Control = 'pause' | 'resume' | 'cancel' | 'edit' | 'approve' | 'restore'

/** What moves mail says that the user has agreed to exactly that. */
export const controlCleanup = ({ id, review_token }: CleanupRun, action: Control) =>
  writeCleanup(path`/cleanup/${id}/control`, {
    action,
    review_token,
    acknowledged: action === 'approve' || action === 'restore',
  })

export async function loadMessages(
  { id }: CleanupRun,
  group: string,
  page: number,
  signal: AbortSignal,
): Promise<CleanupMessages> {
  const answer = await manageEmail<CleanupMessages>(path`/cleanup/${id}/items`, {
    query: { group, page },
    signal,
  })
  return { ...answer, items: answer.items ?? [] }
}

export async function findExamples(uuid: string, search: string) {
  const { examples } = await manageEmail<{ examples?: CleanupExample[] }>(
    path`/inbox/${uuid}/cleanup/examples`,
    { query: { search } },
  )
  return examples ?? []
}
