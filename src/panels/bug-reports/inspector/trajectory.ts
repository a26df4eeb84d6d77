import { createHttpClient } from '../../../lib/http.ts'
import { readAnyValue, list, object, text, type Read } from '../../../lib/read.ts'
import { path } from '../../../lib/urls.ts'

const readTurn = object({
  user: object({
    id: text,
    message: text,
    metadata: object({ request_trace: object({ client_request_id: text }) }),
  }),
  /**
   * Id of the request with the user's message, which started the turn. Empty in older
   * conversations.
   */
  client_request_id: text,
  routing: list(object({ route_owner: text, routed_intent: text, stage2_intent: text })),
  operations: list(
    object({
      domain: text,
      action: text,
      status: text,
      verification_level: text,
      operation_uuid: text,
    }),
  ),
  /** The turn's operations that haven't finished. Only their number is displayed. */
  pending: list(readAnyValue),
  response_truth: object({ state: text, reason: text }),
})

export type QaTrajectoryTurn = Read<typeof readTurn>

const readTrajectory = object({
  trajectory: object({ correlation_confidence: text, turns: list(readTurn) }),
})

/**
 * The latest turns of a conversation. A turn is a message of the user, with what the assistant did to
 * respond to it.
 */
export type QaTrajectory = Read<typeof readTrajectory>['trajectory']

const request = createHttpClient({
  base: '/api/admin/qa-review',
  errorMessageSources: ['error'],
  fallbackMessage: 'Unable to load QA trajectory.',
})

export const loadConversationTurns = async (
  threadId: number,
  signal?: AbortSignal,
): Promise<QaTrajectory> =>
  (
    await request(path`/threads/${threadId}`, {
      query: { turns_back: 12 },
      signal,
      read: readTrajectory,
    })
  ).trajectory

export const getResponseAccuracyState = ({ response_truth: { state } }: QaTrajectoryTurn) =>
  state || 'unknown'

export const countTurnsWithAccuracyState = (trajectory: QaTrajectory | undefined, state: string) =>
  (trajectory?.turns ?? []).filter((turn) => getResponseAccuracyState(turn) === state).length

export const getTurnRequestId = ({ client_request_id: ownId, user }: QaTrajectoryTurn): string =>
  ownId || user.metadata.request_trace.client_request_id

export type ScopeType = 'turn' | 'thread' | 'time'

const roundAndClamp = (value: number, min: number, max: number) =>
  Math.min(max, Math.max(min, Math.round(value) || min))

/**
 * Returns which turns of a conversation a QA review covers. A turn without a request id can't be
 * reviewed alone, so the last turns of its conversation are reviewed instead.
 */
export function getReviewScope(
  scopeType: ScopeType,
  minutesOrTurns: number,
  turn: QaTrajectoryTurn,
  threadId: number,
) {
  const requestId = getTurnRequestId(turn)
  if (scopeType === 'turn' && requestId)
    return { type: 'by_request_id', client_request_id: requestId, thread_id: threadId }
  return scopeType === 'time'
    ? { type: 'by_time', thread_id: threadId, minutes: roundAndClamp(minutesOrTurns, 1, 60) }
    : { type: 'by_thread', thread_id: threadId, turns_back: roundAndClamp(minutesOrTurns, 1, 12) }
}
