import {
  parseNumericId,
  isObjectWithFields,
  toArrayOrEmpty,
  toTextOrEmpty,
} from '../../../lib/read.ts'
import type { ChatMessage, FollowupItem, FollowupRun } from '../../engine/records.ts'

/** Returns the follow-up runs of one conversation from a list that the service has sent. */
export function readFollowupRunsOfThread(runs: unknown, threadId: number | null): FollowupRun[] {
  if (!threadId) return []
  return toArrayOrEmpty<unknown>(runs)
    .filter(isObjectWithFields)
    .filter((run) => toTextOrEmpty(run['run_id']) && parseNumericId(run['thread_id']) === threadId)
    .map((run) => ({
      run_id: toTextOrEmpty(run['run_id']),
      thread_id: Number(run['thread_id']),
      status: toTextOrEmpty(run['status']),
      phase: toTextOrEmpty(run['phase']),
      items: toArrayOrEmpty<unknown>(run['items']).flatMap((item) => readFollowupItem(item) ?? []),
    }))
}

function readFollowupItem(item: unknown): FollowupItem | null {
  if (!isObjectWithFields(item)) return null
  const id = parseNumericId(item['id'])
  const receivedAt = item['received_at_ms']
  if (!id) return null
  return {
    id,
    client_id: toTextOrEmpty(item['client_id']),
    text: toTextOrEmpty(item['text']),
    status: toTextOrEmpty(item['status']),
    revision: Number(item['revision']) || 0,
    created_at: toTextOrEmpty(item['created_at']),
    received_at_ms: Number.isFinite(receivedAt) ? Number(receivedAt) : null,
  }
}

/**
 * Returns the known follow-up runs, updated with the incoming ones. Unchanged runs stay the same
 * objects, and so does the list if nothing has changed.
 */
export function mergeFollowupRuns(
  currentRuns: readonly FollowupRun[],
  incoming: readonly FollowupRun[],
): readonly FollowupRun[] {
  const currentById = new Map(currentRuns.map((run) => [run.run_id, run]))
  const changedRuns = incoming.filter((run) => !isSameRun(run, currentById.get(run.run_id)))
  if (changedRuns.length === 0) return currentRuns
  const changedById = new Map(changedRuns.map((run) => [run.run_id, run]))
  return [
    ...currentRuns.map((run) => changedById.get(run.run_id) ?? run),
    ...changedRuns.filter(({ run_id }) => !currentById.has(run_id)),
  ]
}

const isSameRun = (run: FollowupRun, other: FollowupRun | undefined): boolean =>
  JSON.stringify(run) === JSON.stringify(other)

export const isFollowupRunning = ({ status }: FollowupRun) => status === 'running'

/**
 * Returns the follow-ups of a run in the order they were sent, without those that the user has
 * removed.
 */
export const getFollowupsNotRemoved = ({ items }: FollowupRun): FollowupItem[] =>
  items.filter(({ status }) => status !== 'removed').toSorted((a, b) => a.id - b.id)

/**
 * Whether the message list contains the complete answer of a run, as stored by the service. The ID
 * of a run is the `clientRequestId` of its messages.
 */
export const hasStoredAnswer = (messages: readonly ChatMessage[], runId: string): boolean =>
  messages.some(
    ({ role, clientRequestId, storedId }) =>
      role === 'assistant' && clientRequestId === runId && storedId !== null,
  )
