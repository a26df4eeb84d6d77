import { beforeEach, expect, test, vi } from 'vitest'
import { emitAppEvent } from '../../../lib/events.ts'
import { createTestChatEngine } from '../fakePorts.ts'
import {
  advanceTimers,
  setUpFakeServiceForTests,
  getDisplayedMessageTexts,
} from '../fakeService.ts'

const context = setUpFakeServiceForTests()
const PATH = 'GET /api/email-triage/chat-updates'

beforeEach(() => {
  vi.stubGlobal('window', Object.assign(new EventTarget(), { Quorvin: { user: { id: 11 } } }))
})

async function openThread() {
  const { service } = context
  service.on('GET /api/chat/threads', () => ({
    threads: [{ id: 7, title: 'Mail', updated_at: '2026-12-23T08:00:00Z' }],
  }))
  service.on('GET /api/chat/history', () => ({
    messages: [{ id: 3, role: 'assistant', message: 'An old result' }],
  }))
  const chat = createTestChatEngine()
  chat.startAutoRefresh()
  await chat.threads.load()
  await chat.open(7)
  await advanceTimers(0)
  return chat
}

const getRequestedIds = () =>
  context.service.getRequests(PATH).map(({ query }) => Number(query.get('after_id')))
const createResult = (id: number, more: object = {}) => ({
  id,
  thread_id: 7,
  role: 'assistant',
  run_uuid: 'r',
  content: `Result ${id}`,
  created_at: '2026-12-23T09:00:00Z',
  ...more,
})
const mockUpdates = (after_id: number, messages: object[], more: object = {}) =>
  context.service.on(PATH, () => ({ thread_id: 7, messages, after_id, active_count: 0, ...more }))

test('each result of an email review is displayed only once in the conversation', async () => {
  mockUpdates(3, [createResult(3)])
  const chat = await openThread()
  expect(chat.threads.getState().threads[0]?.updated_at).toBe('2026-12-23T08:00:00Z')
  mockUpdates(9, [createResult(3), createResult(9), createResult(9)])
  await advanceTimers(15_000)
  expect(getDisplayedMessageTexts(chat).slice(-2)).toEqual([
    'assistant: An old result',
    'assistant: Result 9',
  ])
  await advanceTimers(15_000)
  expect(getRequestedIds()).toEqual([0, 3, 9])
})

test('if one email review result belongs to another conversation, the whole response is ignored', async () => {
  mockUpdates(9, [createResult(8), createResult(9, { thread_id: 8 })])
  const chat = await openThread()
  expect(getDisplayedMessageTexts(chat)).toHaveLength(2)
  const before = getRequestedIds().length
  mockUpdates(9, [createResult(8)])
  await advanceTimers(2000)
  expect(getDisplayedMessageTexts(chat).at(-1)).toBe('assistant: Result 8')
  expect(getRequestedIds().slice(before)).toEqual([0])
})

test('polling for email review results is faster after a review has started, slower after errors, and stops after a 403', async () => {
  mockUpdates(0, [])
  await openThread()
  const first = getRequestedIds().length
  emitAppEvent('quorvin:email-review-started', { thread_id: 8 })
  await advanceTimers(10_000)
  expect(getRequestedIds()).toHaveLength(first)
  emitAppEvent('quorvin:email-review-started', { thread_id: 7 })
  await advanceTimers(4100)
  expect(getRequestedIds()).toHaveLength(first + 3)

  context.service.on(PATH, () => new Response(null, { status: 500 }))
  await advanceTimers(2000)
  const before = getRequestedIds().length
  await advanceTimers(2000 + 4000 + 8000 + 16_000 + 30_000 + 100)
  expect(getRequestedIds()).toHaveLength(before + 5)
  context.service.on(PATH, () => new Response(null, { status: 403 }))
  await advanceTimers(120_000)
  expect(getRequestedIds()).toHaveLength(before + 6)
})
