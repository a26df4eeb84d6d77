/*
 * Tests the coordinator's polling, hints, refreshes and failures against an in-memory service, on
 * a fake clock. `begin` starts a coordinator whose first refresh is already under way, and records
 * the requests it sends and the callbacks it makes. A test moves the clock with `seconds` and then
 * reads `requests()` and `news()`. Reading empties the list, so an expectation covers only what
 * happened since the previous read, and some calls serve just to drop old entries.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createCoordinator } from './coordinator.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/**
 * Starts a coordinator with a fake service that has versioned sections, and records requests and
 * results.
 */
function begin({ onScreen = true } = {}) {
  // A section's version also serves as its content. Tests change this object to simulate new data
  // or another user.
  const service = { actor: 'maya', versions: { email: 1, tasks: 1 } as Record<string, number> }
  const asked: string[] = []
  const told: string[] = []
  let answer = async (path: string): Promise<unknown> => {
    // Copies the versions, so that a later change to `service` can't alter a response that was
    // already given.
    const _refresh = { actor: service.actor, versions: { ...service.versions } }
    if (path.endsWith('/changes')) return _refresh
    const names = [...new URLSearchParams(path.split('?')[1]).getAll('sections[]')]
    // Without names in the query, as in `workspace`, all sections are sent.
    // `workspace?sections[]=tasks` returns only `tasks` and `_refresh`.
    const sent = names.length > 0 ? names : Object.keys(service.versions)
    return { ...Object.fromEntries(sent.map((name) => [name, service.versions[name]])), _refresh }
  }
  const coordinator = createCoordinator({
    async request(path: string, signal: AbortSignal) {
      // Recorded before the answer arrives, so requests that hang or fail are listed too.
      asked.push(decodeURIComponent(path.replace('/api/dashboard/', '')))
      // Rejects on abort, because the answers themselves don't watch the signal.
      const aborted = new Promise<never>((_, refuse) =>
        signal.addEventListener('abort', () => refuse(new Error('aborted'))),
      )
      return (await Promise.race([answer(path), aborted])) as Record<string, unknown>
    },
    apply: (sections, isFull) =>
      told.push(`${isFull ? 'all' : 'some'}: ${Object.keys(sections).join(' ')}`),
    clear: () => told.push('clear'),
    failed: (error) => told.push(`failed: ${(error as Error).message}`),
    checked: () => told.push('checked'),
    // A constant, so that delays derived from it are the same in each run and can be checked to
    // the second.
    random: () => 0.5,
  })
  coordinator.setOnScreen(onScreen)
  void coordinator.refresh()
  const take = (list: string[]) => list.splice(0)
  return {
    coordinator,
    service,
    requests: () => take(asked),
    news: () => take(told),
    // The async variant also lets promises settle, so `seconds(0)` delivers responses that are
    // ready without moving the clock.
    seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),
    // Affects only later requests: one that is already waiting keeps the answer it started with.
    // The returned function restores the previous answer.
    answerWith(next: typeof answer) {
      const before = answer
      answer = next
      return () => {
        answer = before
      }
    },
  }
}

const refusal = (status: number) => () =>
  Promise.reject(Object.assign(new Error(String(status)), { status }))

test('the dashboard first loads all sections, even off screen, and later only those that have changed', async () => {
  const { service, requests, news, seconds, coordinator } = begin({ onScreen: false })
  await seconds(0)
  expect(requests()).toEqual(['workspace'])
  expect(news()).toEqual(['all: email tasks', 'checked'])

  await seconds(600)
  expect(requests()).toEqual([])
  coordinator.setOnScreen(true)
  await seconds(0)
  expect(requests()).toEqual(['changes'])
  service.versions['tasks'] = 2
  await seconds(60)
  expect(requests()).toEqual(['changes', 'workspace?sections[]=tasks'])
  expect(news()).toEqual(['checked', 'some: tasks', 'checked'])
})

test('the dashboard keeps polling when the device’s clock is set back by an hour', async () => {
  const { requests, seconds } = begin()
  await seconds(1)
  requests()
  // Moves only the date. Timers still fire after their remaining time, but a wait calculated from
  // `Date.now()` would become an hour longer.
  vi.setSystemTime(Date.now() - 3_600_000)
  await seconds(61)
  expect(requests()).toEqual(['changes'])
})

test('many change hints cause a single run, at least five seconds after the last one', async () => {
  const { coordinator, requests, seconds } = begin()
  await seconds(1)
  requests()
  for (let count = 0; count < 5; count++) coordinator.hint(['email', 'unheard_of'])
  // The first load ran at 0 seconds and the hints came at 1, so this ends at 4.9 seconds, just
  // before the run is due.
  await seconds(3.9)
  expect(requests()).toEqual([])
  await seconds(0.2)
  expect(requests()).toEqual(['changes', 'workspace?sections[]=email'])
  // A hint without names leads to a full load, with no request for changes first.
  coordinator.hint()
  await seconds(6)
  expect(requests()).toEqual(['workspace'])
})

test('a dashboard refresh joins the pending run, and sections that came too late for it follow in another one', async () => {
  const { coordinator, requests, seconds, answerWith } = begin()
  await seconds(10)
  requests()
  let release = () => {}
  const held = new Promise<void>((done) => {
    release = done
  })
  const usual = answerWith(async () => {
    await held
    return { actor: 'maya', versions: { email: 1, tasks: 1 } }
  })
  const first = coordinator.refresh(['gone'])
  await seconds(0)
  const second = coordinator.refresh(['tasks'])
  // The held request has already called its answer, so only the requests after it get the usual
  // one.
  usual()
  release()
  await Promise.all([first, second])
  expect(requests()).toEqual(['changes'])
  await seconds(5)
  expect(requests()).toEqual(['changes', 'workspace?sections[]=tasks'])
})

test('the dashboard never mixes the data of two users', async () => {
  const { service, coordinator, requests, news, seconds, answerWith } = begin()
  await seconds(10)
  requests()
  news()
  service.actor = 'tom'
  await coordinator.refresh(['email'])
  expect(requests()).toEqual(['changes', 'workspace'])
  expect(news()).toEqual(['clear', 'all: email tasks', 'checked'])

  // The user changes between the two requests of one run.
  const usual = answerWith(async (path) => {
    // The request for changes reports tom, but the sections come from maya, so they must be
    // dropped instead of applied.
    const _refresh = { actor: path.endsWith('changes') ? 'tom' : 'maya', versions: { email: 9 } }
    return path.endsWith('changes') ? _refresh : { email: 9, _refresh }
  })
  await coordinator.refresh(['email'])
  expect(news()).toEqual(['clear', 'checked'])
  usual()
  service.actor = 'maya'
  await seconds(6)
  expect(news()).toEqual(['all: email tasks', 'checked'])
})

test('repeated failures slow down the dashboard’s requests, up to one every 15 minutes', async () => {
  const { coordinator, requests, news, seconds, answerWith } = begin()
  await seconds(1)
  requests()
  news()
  const usual = answerWith(refusal(500))
  coordinator.hint(['email'])
  await seconds(4)
  // The pause doubles from 120 seconds and stops at 900, since 480 doubled would be 960. The hint
  // in each round must not shorten it.
  for (const rest of [120, 240, 480, 900, 900]) {
    expect(requests()).toEqual(['changes'])
    coordinator.hint(['email'])
    await seconds(rest - 1)
    expect(requests()).toEqual([])
    await seconds(1)
  }
  usual()
  requests()
  await coordinator.refresh()
  expect(requests()).toEqual(['workspace'])
  expect(news().at(-1)).toBe('checked')
})

test('a dashboard request that hangs is aborted', async () => {
  const { requests, news, seconds, answerWith } = begin()
  answerWith(() => new Promise(() => {}))
  await seconds(25)
  expect(news()).toEqual(['failed: aborted'])
  await seconds(119)
  // The only entry is the first load, which hung. No retry has been sent yet.
  expect(requests()).toEqual(['workspace'])
})

test.each([401, 403, 419])(
  'the dashboard sends no more requests after status %d',
  async (status) => {
    const { coordinator, requests, news, seconds, answerWith } = begin()
    await seconds(10)
    requests()
    news()
    answerWith(refusal(status))
    await coordinator.refresh()
    expect(news()).toEqual(['clear', `failed: ${status}`])
    expect(coordinator.isOver()).toBe(true)
    requests()
    coordinator.hint(['email'])
    await coordinator.refresh()
    // Longer than the longest pause between retries, 900 seconds, so a retry that was merely
    // delayed would show up.
    await seconds(2000)
    expect(requests()).toEqual([])
  },
)

test('a stopped coordinator ignores pending responses', async () => {
  const { coordinator, news, seconds } = begin()
  // No time has passed since `begin`, so the first load is still pending here.
  coordinator.stop()
  await seconds(100)
  expect(news()).toEqual([])
})
