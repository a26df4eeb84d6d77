import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createDashboardUpdateScheduler } from './createDashboardUpdateScheduler.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/**
 * Starts a dashboard scheduler with a fake service. Records the requests that it sends and the
 * callbacks that it calls.
 */
function startScheduler({ onScreen = true } = {}) {
  const service = { actor: 'maya', versions: { email: 1, tasks: 1 } as Record<string, number> }
  const requestedPaths: string[] = []
  const events: string[] = []
  let respond = async (path: string): Promise<unknown> => {
    const _refresh = { actor: service.actor, versions: { ...service.versions } }
    if (path.endsWith('/changes')) return _refresh
    const names = [...new URLSearchParams(path.split('?')[1]).getAll('sections[]')]
    const sentNames = names.length > 0 ? names : Object.keys(service.versions)
    return {
      ...Object.fromEntries(sentNames.map((name) => [name, service.versions[name]])),
      _refresh,
    }
  }
  const scheduler = createDashboardUpdateScheduler({
    async request(path: string, signal: AbortSignal) {
      requestedPaths.push(decodeURIComponent(path.replace('/api/dashboard/', '')))
      const aborted = new Promise<never>((_, reject) =>
        signal.addEventListener('abort', () => reject(new Error('aborted'))),
      )
      return (await Promise.race([respond(path), aborted])) as Record<string, unknown>
    },
    apply: (sections, isFull) =>
      events.push(`${isFull ? 'all' : 'some'}: ${Object.keys(sections).join(' ')}`),
    clear: () => events.push('clear'),
    onError: (error) => events.push(`failed: ${(error as Error).message}`),
    onChecked: () => events.push('checked'),
    random: () => 0.5,
  })
  scheduler.setOnScreen(onScreen)
  void scheduler.loadSectionsNow()
  const takeAll = (list: string[]) => list.splice(0)
  return {
    scheduler,
    service,
    takeRequests: () => takeAll(requestedPaths),
    takeEvents: () => takeAll(events),
    advanceSeconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),
    respondWith(next: typeof respond) {
      const previousRespond = respond
      respond = next
      return () => {
        respond = previousRespond
      }
    },
  }
}

const rejectWithStatus = (status: number) => () =>
  Promise.reject(Object.assign(new Error(String(status)), { status }))

test('the dashboard first loads all sections, even off screen, and later only those that have changed', async () => {
  const { service, takeRequests, takeEvents, advanceSeconds, scheduler } = startScheduler({
    onScreen: false,
  })
  await advanceSeconds(0)
  expect(takeRequests()).toEqual(['workspace'])
  expect(takeEvents()).toEqual(['all: email tasks', 'checked'])

  await advanceSeconds(600)
  expect(takeRequests()).toEqual([])
  scheduler.setOnScreen(true)
  await advanceSeconds(0)
  expect(takeRequests()).toEqual(['changes'])
  service.versions['tasks'] = 2
  await advanceSeconds(60)
  expect(takeRequests()).toEqual(['changes', 'workspace?sections[]=tasks'])
  expect(takeEvents()).toEqual(['checked', 'some: tasks', 'checked'])
})

test('the dashboard keeps polling when the device’s clock is set back by an hour', async () => {
  const { takeRequests, advanceSeconds } = startScheduler()
  await advanceSeconds(1)
  takeRequests()
  vi.setSystemTime(Date.now() - 3_600_000)
  await advanceSeconds(61)
  expect(takeRequests()).toEqual(['changes'])
})

test('the dashboard loads several reported changes in a single update, at least five seconds after the previous one', async () => {
  const { scheduler, takeRequests, advanceSeconds } = startScheduler()
  await advanceSeconds(1)
  takeRequests()
  for (let count = 0; count < 5; count++) scheduler.loadSectionsSoon(['email', 'unheard_of'])
  await advanceSeconds(3.9)
  expect(takeRequests()).toEqual([])
  await advanceSeconds(0.2)
  expect(takeRequests()).toEqual(['changes', 'workspace?sections[]=email'])
  scheduler.loadSectionsSoon()
  await advanceSeconds(6)
  expect(takeRequests()).toEqual(['workspace'])
})

test('dashboard sections that are requested while an update is running are loaded by a second update', async () => {
  const { scheduler, takeRequests, advanceSeconds, respondWith } = startScheduler()
  await advanceSeconds(10)
  takeRequests()
  let release = () => {}
  const heldResponse = new Promise<void>((done) => {
    release = done
  })
  const restoreResponse = respondWith(async () => {
    await heldResponse
    return { actor: 'maya', versions: { email: 1, tasks: 1 } }
  })
  const first = scheduler.loadSectionsNow(['gone'])
  await advanceSeconds(0)
  const second = scheduler.loadSectionsNow(['tasks'])
  restoreResponse()
  release()
  await Promise.all([first, second])
  expect(takeRequests()).toEqual(['changes'])
  await advanceSeconds(5)
  expect(takeRequests()).toEqual(['changes', 'workspace?sections[]=tasks'])
})

test('after another user has signed in, the dashboard never mixes the data of both users', async () => {
  const { service, scheduler, takeRequests, takeEvents, advanceSeconds, respondWith } =
    startScheduler()
  await advanceSeconds(10)
  takeRequests()
  takeEvents()
  service.actor = 'tom'
  await scheduler.loadSectionsNow(['email'])
  expect(takeRequests()).toEqual(['changes', 'workspace'])
  expect(takeEvents()).toEqual(['clear', 'all: email tasks', 'checked'])

  // Another user signs in between the two requests of an update.
  const restoreResponse = respondWith(async (path) => {
    const _refresh = { actor: path.endsWith('changes') ? 'tom' : 'maya', versions: { email: 9 } }
    return path.endsWith('changes') ? _refresh : { email: 9, _refresh }
  })
  await scheduler.loadSectionsNow(['email'])
  expect(takeEvents()).toEqual(['clear', 'checked'])
  restoreResponse()
  service.actor = 'maya'
  await advanceSeconds(6)
  expect(takeEvents()).toEqual(['all: email tasks', 'checked'])
})

test('the dashboard sends fewer requests after repeated failures, down to one every 15 minutes', async () => {
  const { scheduler, takeRequests, takeEvents, advanceSeconds, respondWith } = startScheduler()
  await advanceSeconds(1)
  takeRequests()
  takeEvents()
  const restoreResponse = respondWith(rejectWithStatus(500))
  scheduler.loadSectionsSoon(['email'])
  await advanceSeconds(4)
  for (const delay of [120, 240, 480, 900, 900]) {
    expect(takeRequests()).toEqual(['changes'])
    scheduler.loadSectionsSoon(['email'])
    await advanceSeconds(delay - 1)
    expect(takeRequests()).toEqual([])
    await advanceSeconds(1)
  }
  restoreResponse()
  takeRequests()
  await scheduler.loadSectionsNow()
  expect(takeRequests()).toEqual(['workspace'])
  expect(takeEvents().at(-1)).toBe('checked')
})

test('a dashboard request that hangs is aborted', async () => {
  const { takeRequests, takeEvents, advanceSeconds, respondWith } = startScheduler()
  respondWith(() => new Promise(() => {}))
  await advanceSeconds(25)
  expect(takeEvents()).toEqual(['failed: aborted'])
  await advanceSeconds(119)
  expect(takeRequests()).toEqual(['workspace'])
})

test.each([401, 403, 419])(
  'the dashboard sends no more requests after status %d',
  async (status) => {
    const { scheduler, takeRequests, takeEvents, advanceSeconds, respondWith } = startScheduler()
    await advanceSeconds(10)
    takeRequests()
    takeEvents()
    respondWith(rejectWithStatus(status))
    await scheduler.loadSectionsNow()
    expect(takeEvents()).toEqual(['clear', `failed: ${status}`])
    expect(scheduler.isStopped()).toBe(true)
    takeRequests()
    scheduler.loadSectionsSoon(['email'])
    await scheduler.loadSectionsNow()
    await advanceSeconds(2000)
    expect(takeRequests()).toEqual([])
  },
)

test('the dashboard ignores a pending response after its updates have been stopped', async () => {
  const { scheduler, takeEvents, advanceSeconds } = startScheduler()
  scheduler.stop()
  await advanceSeconds(100)
  expect(takeEvents()).toEqual([])
})
