import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepScreenAwake } from './keepScreenAwake.ts'

const settle = () => new Promise((done) => setTimeout(done))

/** Simulates a page that can be hidden, and a browser whose wake locks the test controls. */
function setUp() {
  const page = Object.assign(new EventTarget(), { visibilityState: 'visible' })
  const locks: (EventTarget & { released: boolean; release(): Promise<void> })[] = []
  let grant = () => {}
  vi.stubGlobal('window', {})
  vi.stubGlobal('document', page)
  vi.stubGlobal('navigator', {
    wakeLock: {
      request: () =>
        new Promise((resolve) => {
          grant = () => {
            const lock = Object.assign(new EventTarget(), {
              released: false,
              async release() {
                lock.released = true
                lock.dispatchEvent(new Event('release'))
              },
            })
            locks.push(lock)
            resolve(lock)
          }
        }),
    },
  })
  return {
    locks,
    grant: async () => {
      grant()
      await settle()
    },
    async show(visibilityState: 'visible' | 'hidden') {
      page.visibilityState = visibilityState
      page.dispatchEvent(new Event('visibilitychange'))
      await settle()
    },
  }
}

let reportedStates: boolean[]
beforeEach(() => void (reportedStates = []))
afterEach(() => void vi.unstubAllGlobals())
const reportState = (isAwake: boolean) => void reportedStates.push(isAwake)

test('a screen wake lock that was lost while the page was hidden is requested again when the page is visible', async () => {
  const it = setUp()
  const letGo = keepScreenAwake(reportState)
  await it.grant()
  await it.locks[0]?.release()
  await it.show('hidden')
  await it.show('visible')
  await it.grant()
  expect(reportedStates).toEqual([true, false, false, true])
  letGo()
  expect(it.locks.map(({ released }) => released)).toEqual([true, true])
  expect(reportedStates).toHaveLength(4)
})

test('a wake lock that is granted after the recording has ended is released', async () => {
  const it = setUp()
  keepScreenAwake(reportState)()
  await it.grant()
  expect([reportedStates, it.locks[0]?.released]).toEqual([[], true])
})

test('if the phone app begins to keep the screen on only after the recording has ended, it is asked to stop again', async () => {
  setUp()
  const requestedStates: boolean[] = []
  let answer = () => {}
  const set = ({ enabled }: { enabled: boolean }) => {
    requestedStates.push(enabled)
    return new Promise<void>((done) => (answer = done))
  }
  vi.stubGlobal('window', { QuorvinKeepAwake: { set } })
  keepScreenAwake(reportState)()
  answer()
  await settle()
  expect([requestedStates, reportedStates]).toEqual([[true, false], []])
})
