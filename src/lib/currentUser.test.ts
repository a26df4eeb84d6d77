import { afterEach, expect, test, vi } from 'vitest'
import { hasUserChanged, storeSignInState } from './currentUser.ts'

const notes = new Map<string, string>()
const storage = {
  getItem: (key: string) => notes.get(key) ?? null,
  setItem: (key: string, value: string) => void notes.set(key, value),
}
const blockedStorage = {
  getItem: () => {
    throw new Error('Blocked.')
  },
  setItem: () => {
    throw new Error('Blocked.')
  },
}

function runAsUser(id: number | undefined, work: () => unknown, localStorage: object = storage) {
  vi.stubGlobal('window', { Quorvin: id ? { user: { id } } : {} })
  vi.stubGlobal('localStorage', localStorage)
  return work()
}

afterEach(() => {
  notes.clear()
  vi.unstubAllGlobals()
})

test.each<[what: string, id: number | undefined, before: () => void, hasChanged: boolean]>([
  ['no user is stored', 7, () => {}, false],
  ['the same user has signed in again', 7, () => runAsUser(7, () => storeSignInState()), false],
  ['another user has signed in', 7, () => runAsUser(12, () => storeSignInState()), true],
  [
    'a page without a user was opened',
    7,
    () => runAsUser(undefined, () => storeSignInState()),
    false,
  ],
  ['this page has no user', undefined, () => runAsUser(12, () => storeSignInState()), false],
  [
    'a super admin has stopped impersonating this user',
    7,
    () => runAsUser(7, () => storeSignInState(false)),
    true,
  ],
  [
    'a super admin has stopped impersonating another user',
    7,
    () => runAsUser(12, () => storeSignInState(false)),
    false,
  ],
])(
  'detecting whether another user has signed in since the page was loaded: %s',
  (_what, id, before, hasChanged) => {
    before()
    expect(runAsUser(id, hasUserChanged)).toBe(hasChanged)
  },
)

test('without access to the browser’s storage, the signed-in user counts as unchanged', () => {
  expect(runAsUser(7, hasUserChanged, blockedStorage)).toBe(false)
})
