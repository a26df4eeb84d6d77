import { idOf, isFields, listOf, textOf } from '../../../lib/read.ts'
import type { ChatMessage, FollowupItem, FollowupRun } from '../../engine/records.ts'

/** Reads the requests of one conversation from the service's list. */
export function readRuns(runs: unknown, threadId: number | null): FollowupRun[] {
  return listOf<unknown>(runs)
    .filter(isFields)
    .filter((run) => textOf(run['run_id']) && threadId && idOf(run['thread_id']) === threadId)
    .map((run) => ({
      run_id: textOf(run['run_id']),
      thread_id: Number(run['thread_id']),
      status: textOf(run['status']),
      phase: textOf(run['phase']),
      items: listOf<unknown>(run['items']).flatMap((item) => readItem(item) ?? []),
    }))
}

function readItem(item: unknown): FollowupItem | null {
  if (!isFields(item)) return null
  const id = idOf(item['id'])
  const receivedAt = item['received_at_ms']
  if (!id) return null
  return {
    id,
    client_id: textOf(item['client_id']),
    text: textOf(item['text']),
    status: textOf(item['status']),
    revision: Number(item['revision']) || 0,
    created_at: textOf(item['created_at']),
    received_at_ms: Number.isFinite(receivedAt) ? Number(receivedAt) : null,
  }
}

/**
 * Updates the known requests. If nothing has changed, requests and the list stay the same objects.
 */
export function mergeFollowupRuns(
  known: readonly FollowupRun[],
  incoming: readonly FollowupRun[],
): readonly FollowupRun[] {
  const texts = new Map(known.map((run) => [run.run_id, JSON.stringify(run)]))
  const news = incoming.filter((run) => texts.get(run.run_id) !== JSON.stringify(run))
  if (news.length === 0) return known
  const newsOf = new Map(news.map((run) => [run.run_id, run]))
  return [
    ...known.map((run) => newsOf.get(run.run_id) ?? run),
    ...news.filter(({ run_id }) => !texts.has(run_id)),
  ]
}

export const isRunning = ({ status }: FollowupRun) => status === 'running'

/** The additions that the user hasn't removed, in the order they were added. */
export const additionsOf = ({ items }: FollowupRun): FollowupItem[] =>
  items.filter(({ status }) => status !== 'removed').toSorted((a, b) => a.id - b.id)

/** Whether the list contains the complete answer to a request, as stored by the service. */
export const hasAnswer = (messages: readonly ChatMessage[], runId: string): boolean =>
  messages.some(
    ({ role, clientRequestId, storedId }) =>
      role === 'assistant' && clientRequestId === runId && storedId !== null,
  )
