import { expect, test } from 'vitest'
import { getReturnPath, getReviewScope, type QaTrajectoryTurn } from './trajectory.ts'

const turn = (own: string, traced = '') =>
  ({
    client_request_id: own,
    user: { metadata: { request_trace: { client_request_id: traced } } },
  }) as QaTrajectoryTurn

test.each([
  ['turn', 6, turn('a'), { type: 'by_request_id', client_request_id: 'a' }],
  ['turn', 6, turn('', 'b'), { type: 'by_request_id', client_request_id: 'b' }],
  ['turn', 6, turn(''), { type: 'by_thread', turns_back: 6 }],
  ['time', 100, turn('a'), { type: 'by_time', minutes: 60 }],
  ['thread', 100, turn('a'), { type: 'by_thread', turns_back: 12 }],
  ['thread', Number.NaN, turn('a'), { type: 'by_thread', turns_back: 1 }],
] as const)('scope of a review by %s with size %d', (type, size, of, scope) => {
  expect(getReviewScope(type, size, of, 7)).toEqual({ thread_id: 7, ...scope })
})

test.each([
  ['/superadmin/users?page=2', '/superadmin/users?page=2'],
  ['//evil.example', '/superadmin/qa-reviews'],
  ['/superadmin.evil.example', '/superadmin/qa-reviews'],
  ['https://evil.example/superadmin', '/superadmin/qa-reviews'],
])('the requested return path %s leads to %s', (wanted, path) => {
  const address = `https://app.example/v2/chat?qa_return=${encodeURIComponent(wanted)}`
  expect(getReturnPath(address)).toBe(path)
})
