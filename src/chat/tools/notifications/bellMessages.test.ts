import { expect, test, vi } from 'vitest'
import { deleteMessageConversation, formatShortAge } from './bellMessages.ts'

test.each([
  [0, '0m'],
  [59, '59m'],
  [60, '1h'],
  [1439, '23h'],
  [1440, '1d'],
])('after %i minutes, the age of a message is displayed as %s', (minutes, age) => {
  const now = Date.UTC(2026, 5, 1)
  const created = new Date(now - minutes * 60_000 - 30_000).toISOString()
  expect(formatShortAge(created, now)).toBe(age)
  expect(formatShortAge(created.replace('T', ' ').replace('Z', ''), now)).toBe(age)
})

test('deleting the conversation of a message succeeds even if the conversation no longer exists', async () => {
  vi.stubGlobal('fetch', async () => new Response('{}', { status: 404 }))
  await expect(deleteMessageConversation(7)).resolves.toEqual({})
  vi.unstubAllGlobals()
})
