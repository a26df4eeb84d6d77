import { createHttpClient, getDefaultErrorMessageOptions } from '../../../lib/http.ts'
import type { FollowupItem, FollowupRun } from '../../engine/records.ts'

const ADDRESS = '/api/chat/followups'

const request = createHttpClient({
  errorMessageSources: ['message'],
  ...getDefaultErrorMessageOptions(
    'Could not save that change. Your text has been kept. Please retry.',
  ),
  sendsXhrHeader: true,
})

export const loadRuns = (threadId: number | null) =>
  request(ADDRESS, { query: { thread_id: threadId }, timeoutMs: 10_000 })

export interface Followup {
  run_id: string
  client_id: string
  text: string
}

/**
 * Sends a follow-up. If it's sent again with the same `client_id`, the service doesn't store it
 * twice.
 */
export const postFollowup = (followup: Followup) =>
  request(ADDRESS, { method: 'POST', json: followup, timeoutMs: 20_000 })

/** Changes the text of a follow-up, or removes the follow-up if `text` is undefined. */
export function changeOrRemoveFollowup({ run_id }: FollowupRun, item: FollowupItem, text?: string) {
  const { id, revision } = item
  const change = text === undefined ? { remove: true } : { text }
  return request(ADDRESS, { method: 'PATCH', json: { run_id, id, revision, ...change } })
}

/** Stops a run. Succeeds if the service doesn't know it, because there is nothing to stop. */
export const stopFollowupRun = (runId: string) =>
  request(`${ADDRESS}/stop`, {
    method: 'POST',
    json: { run_id: runId },
    keepalive: true,
    treats404AsSuccess: true,
  })
