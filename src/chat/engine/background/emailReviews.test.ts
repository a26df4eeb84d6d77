import { beforeEach, expect, test, vi } from 'vitest'
import { announce } from '../../../lib/events.ts'
import { createChatEngine } from '../createChatEngine.ts'
import { pass, setUpFakeService, shown } from '../fakeService.ts'

const world = setUpFakeService()
const PATH = 'GET /api/email-triage/chat-updates'

beforeEach(() => {
  vi.stubGlobal('window', Object.assign(new EventTarget(), { Quorvin: { user: { id: 11 } } }))
})

async function openThread() {
  const { service } = world
  service.on('GET /api/chat/threads', () => ({
    threads: [{ id: 7, title: 'Mail', updated_at: '2026-12-23T08:00:00Z' }],
  }))
  service.on('GET /api/chat/history', () => ({
    messages: [{ id: 3, role: 'assistant', message: 'An old result' }],
  }))
  const chat = createChatEngine()
  chat.keepCurrent()
  await chat.threads.load()
  await chat.open(7)
  await pass(0)
  return chat
}

const asked = () => world.service.received(PATH).map(({ query }) => Number(query.get('after_id')))
const result = (id: number, more: object = {}) => ({
  id,
  thread_id: 7,
  role: 'assistant',
  run_uuid: 'r',
  content: `Result ${id}`,
  created_at: '2026-12-23T09:00:00Z',
  ...more,
})
const answer = (after_id: number, messages: object[], more: object = {}) =>
  world.service.on(PATH, () => ({ thread_id: 7, messages, after_id, active_count: 0, ...more }))

test('an email review result is added once, and known results are ignored', async () => {
  answer(3, [result(3)])
  const chat = await openThread()
  expect(chat.threads.getState().threads[0]?.updated_at).toBe('2026-12-23T08:00:00Z')
  answer(9, [result(3), result(9), result(9)])
  await pass(15_000)
  expect(shown(chat).slice(-2)).toEqual(['assistant: An old result', 'assistant: Result 9'])
  await pass(15_000)
  expect(asked()).toEqual([0, 3, 9])
})

test('a message from another conversation invalidates the whole response', async () => {
  answer(9, [result(8), result(9, { thread_id: 8 })])
  const chat = await openThread()
  expect(shown(chat)).toHaveLength(2)
  const before = asked().length
  answer(9, [result(8)])
  await pass(2000)
  expect(shown(chat).at(-1)).toBe('assistant: Result 8')
  expect(asked().slice(before)).toEqual([0])
})

test('polling for email reviews is faster after a start, slower after errors, and stops after a 403', async () => {
  answer(0, [])
  await openThread()
  const first = asked().length
  announce('quorvin:email-review-started', { thread_id: 8 })
  await pass(10_000)
  expect(asked()).toHaveLength(first)
  announce('quorvin:email-review-started', { thread_id: 7 })
  await pass(4100)
  expect(asked()).toHaveLength(first + 3)

  world.service.on(PATH, () => new Response(null, { status: 500 }))
  await pass(2000)
  const before = asked().length
  await pass(2000 + 4000 + 8000 + 16_000 + 30_000 + 100)
  expect(asked()).toHaveLength(before + 5)
  world.service.on(PATH, () => new Response(null, { status: 403 }))
  await pass(120_000)
  expect(asked()).toHaveLength(before + 6)
})
