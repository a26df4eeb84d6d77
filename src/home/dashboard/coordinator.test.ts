import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createCoordinator } from './coordinator.ts'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** A service with versioned sections, and all that becomes of a coordinator that asks it. */
function begin({ onScreen = true } = {}) {
  const service = { actor: 'maya', versions: { email: 1, tasks: 1 } as Record<string, number> }
  const asked: string[] = []
  const told: string[] = []
  let answer = async (path: string): Promise<unknown> => {
    const _refresh = { actor: service.actor, versions: { ...service.versions } }
    if (path.endsWith('/changes')) return _refresh
    const names = [...new URLSearchParams(path.split('?')[1]).getAll('sections[]')]
    const sent = names.length > 0 ? names : Object.keys(service.versions)
    return { ...Object.fromEntries(sent.map((name) => [name, service.versions[name]])), _refresh }
  }
  const coordinator = createCoordinator({
    async request(path: string, signal: AbortSignal) {
      asked.push(decodeURIComponent(path.replace('/api/dashboard/', '')))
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
    seconds: (count: number) => vi.advanceTimersByTimeAsync(count * 1000),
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

test('all of it comes first, on screen or not; then only what has changed', async () => {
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

test('it is asked on when the device’s clock is set back by an hour', async () => {
  const { requests, seconds } = begin()
  await seconds(1)
  requests()
  vi.setSystemTime(Date.now() - 3_600_000)
  await seconds(61)
  expect(requests()).toEqual(['changes'])
})

test('many hints make one run, which keeps its distance to the last', async () => {
  const { coordinator, requests, seconds } = begin()
  await seconds(1)
  requests()
  for (let count = 0; count < 5; count++) coordinator.hint(['email', 'unheard_of'])
  await seconds(3.9)
  expect(requests()).toEqual([])
  await seconds(0.2)
  expect(requests()).toEqual(['changes', 'workspace?sections[]=email'])
  coordinator.hint()
  await seconds(6)
  expect(requests()).toEqual(['workspace'])
})

test('a refresh joins the run under way, and what came too late for it follows', async () => {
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
  usual()
  release()
  await Promise.all([first, second])
  expect(requests()).toEqual(['changes'])
  await seconds(5)
  expect(requests()).toEqual(['changes', 'workspace?sections[]=tasks'])
})

test('somebody else’s data never mix with those that are shown', async () => {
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

test('failures in a row slow it down, up to a quarter of an hour', async () => {
  const { coordinator, requests, news, seconds, answerWith } = begin()
  await seconds(1)
  requests()
  news()
  const usual = answerWith(refusal(500))
  coordinator.hint(['email'])
  await seconds(4)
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

test('a request that hangs is given up', async () => {
  const { requests, news, seconds, answerWith } = begin()
  answerWith(() => new Promise(() => {}))
  await seconds(25)
  expect(news()).toEqual(['failed: aborted'])
  await seconds(119)
  expect(requests()).toEqual(['workspace'])
})

test.each([401, 403, 419])('after %d it asks no more', async (status) => {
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
  await seconds(2000)
  expect(requests()).toEqual([])
})

test('what comes after it was stopped changes nothing', async () => {
  const { coordinator, news, seconds } = begin()
  coordinator.stop()
  await seconds(100)
  expect(news()).toEqual([])
})
