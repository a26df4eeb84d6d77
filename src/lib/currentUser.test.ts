import { afterEach, expect, test, vi } from 'vitest'
import { hasUserChanged, noteUser } from './currentUser.ts'

const notes = new Map<string, string>()
const storage = {
  getItem: (key: string) => notes.get(key) ?? null,
  setItem: (key: string, value: string) => void notes.set(key, value),
}
const blocked = {
  getItem: () => {
    throw new Error('Blocked.')
  },
  setItem: () => {
    throw new Error('Blocked.')
  },
}

function inPageOf(id: number | undefined, work: () => unknown, localStorage: object = storage) {
  vi.stubGlobal('window', { Quorvin: id ? { user: { id } } : {} })
  vi.stubGlobal('localStorage', localStorage)
  return work()
}

afterEach(() => {
  notes.clear()
  vi.unstubAllGlobals()
})

test.each<[what: string, id: number | undefined, before: () => void, hasChanged: boolean]>([
  ['nobody has noted anything', 7, () => {}, false],
  ['the same user has signed in again', 7, () => inPageOf(7, () => noteUser()), false],
  ['somebody else has signed in', 7, () => inPageOf(12, () => noteUser()), true],
  ['a page without a user was opened', 7, () => inPageOf(undefined, () => noteUser()), false],
  ['a page without a user', undefined, () => inPageOf(12, () => noteUser()), false],
  ['a super admin is no longer this user', 7, () => inPageOf(7, () => noteUser(false)), true],
  ['a super admin is no longer another user', 7, () => inPageOf(12, () => noteUser(false)), false],
])('hasUserChanged: %s', (_what, id, before, hasChanged) => {
  before()
  expect(inPageOf(id, hasUserChanged)).toBe(hasChanged)
})

test('without storage, the user counts as unchanged', () => {
  expect(inPageOf(7, hasUserChanged, blocked)).toBe(false)
})
