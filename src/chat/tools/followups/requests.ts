import { createClient, failureMessage } from '../../../lib/http.ts'
import type { FollowupItem, FollowupRun } from '../../engine/records.ts'

const ADDRESS = '/api/chat/followups'

const request = createClient({
  errors: ['message'],
  ...failureMessage('Could not save that change. Your text has been kept. Please retry.'),
  xhr: true,
})

export const loadRuns = (threadId: number | null) =>
  request(ADDRESS, { query: { thread_id: threadId }, timeoutMs: 10_000 })

export interface Addition {
  run_id: string
  client_id: string
  text: string
}

/** Repeated with the same client id, it is still one addition. */
export const postAddition = (addition: Addition) =>
  request(ADDRESS, { method: 'POST', json: addition, timeoutMs: 20_000 })

/** Without a text, the addition is removed. */
export function changeAddition({ run_id }: FollowupRun, item: FollowupItem, text?: string) {
  const { id, revision } = item
  const change = text === undefined ? { remove: true } : { text }
  return request(ADDRESS, { method: 'PATCH', json: { run_id, id, revision, ...change } })
}

/** One that the service has never had needs no stopping. */
export const stopRun = (runId: string) =>
  request(`${ADDRESS}/stop`, {
    method: 'POST',
    json: { run_id: runId },
    keepalive: true,
    goneIsDone: true,
  })
