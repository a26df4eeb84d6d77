import { expect, test } from 'vitest'
import { getSuperAdminReturnPath, getReviewScope, type QaTrajectoryTurn } from './trajectory.ts'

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

test.each([
  ['/superadmin/users?page=2', '/superadmin/users?page=2'],
  ['//evil.example', '/superadmin/qa-reviews'],
  ['/superadmin.evil.example', '/superadmin/qa-reviews'],
  ['https://evil.example/superadmin', '/superadmin/qa-reviews'],
])('“Return to Super Admin” with the requested path %s opens %s', (requestedPath, path) => {
  const address = `https://app.example/v2/chat?qa_return=${encodeURIComponent(requestedPath)}`
  expect(getSuperAdminReturnPath(address)).toBe(path)
})
