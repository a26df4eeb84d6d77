import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepScreenAwake } from './keepScreenAwake.ts'

const settle = () => new Promise((done) => setTimeout(done))

/** A page that can be hidden, in a browser whose locks the test hands out. */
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

let said: boolean[]
beforeEach(() => void (said = []))
afterEach(() => void vi.unstubAllGlobals())
const tell = (isAwake: boolean) => void said.push(isAwake)

test('a lock that the hidden page has lost is taken again', async () => {
  const it = setUp()
  const letGo = keepScreenAwake(tell)
  await it.grant()
  await it.locks[0]?.release()
  await it.show('hidden')
  await it.show('visible')
  await it.grant()
  expect(said).toEqual([true, false, false, true])
  letGo()
  expect(it.locks.map(({ released }) => released)).toEqual([true, true])
  expect(said).toHaveLength(4)
})

test('letting go while the lock is being taken gives it back', async () => {
  const it = setUp()
  keepScreenAwake(tell)()
  await it.grant()
  expect([said, it.locks[0]?.released]).toEqual([[], true])
})

test('the phone app lets its screen sleep again, however late its answer comes', async () => {
  setUp()
  const asked: boolean[] = []
  let answer = () => {}
  const set = ({ enabled }: { enabled: boolean }) => {
    asked.push(enabled)
    return new Promise<void>((done) => (answer = done))
  }
  vi.stubGlobal('window', { QuorvinKeepAwake: { set } })
  keepScreenAwake(tell)()
  answer()
  await settle()
  expect([asked, said]).toEqual([[true, false], []])
})
