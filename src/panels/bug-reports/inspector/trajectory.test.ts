/*
 * Checks how the scope and size chosen in the concern form become the range of a review, including
 * the limits and the fallback for turns without a request id.
 */
import { expect, test } from 'vitest'
import { getReviewScope, type QaTrajectoryTurn } from './trajectory.ts'

/**
 * Contains only the fields that the scope is derived from, hence the cast. An id in the trace
 * counts only if the turn's own id is empty.
 */
const createTurn = (requestId: string, tracedRequestId = '') =>
  ({
    client_request_id: requestId,
    user: { metadata: { request_trace: { client_request_id: tracedRequestId } } },
  }) as QaTrajectoryTurn

test.each([
  ['turn', 6, createTurn('a'), { type: 'by_request_id', client_request_id: 'a' }],
  ['turn', 6, createTurn('', 'b'), { type: 'by_request_id', client_request_id: 'b' }],
  ['turn', 6, createTurn(''), { type: 'by_thread', turns_back: 6 }],
  ['time', 100, createTurn('a'), { type: 'by_time', minutes: 60 }],
  ['thread', 100, createTurn('a'), { type: 'by_thread', turns_back: 12 }],
  ['thread', Number.NaN, createTurn('a'), { type: 'by_thread', turns_back: 1 }],
] as const)(
  'with the scope “%s” and size %d, a review of the turn %j covers %j',
  (type, size, flaggedTurn, scope) => {
    expect(getReviewScope(type, size, flaggedTurn, 7)).toEqual({ thread_id: 7, ...scope })
  },
)
