import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PanelFacts } from './facts.ts'
import { createObservations } from './observations.ts'
import type { PanelReport } from './report.ts'

const MINUTE = 60_000
const fetched = vi.fn<typeof fetch>()

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', fetched)
  vi.stubGlobal('window', { Quorvin: { csrfToken: 'first', user: { id: 7 } } })
  let saved = 0
  fetched.mockReset().mockImplementation(async () => Response.json({ id: `o${++saved}` }))
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('unchanged records are sent to the service again only after five minutes', async () => {
  const observations = createObservations()
  observations.setThread(12)
  observations.record(calendar('Roof'))
  observations.record(calendar('Roof'))
  expect(observations.recall(calendar('Roof'))).toEqual(pending)
  await settle()
  expect(sent()).toEqual([
    {
      actor_id: 7,
      schema: 'qv_panel_observation_v1',
      thread_id: 12,
      captured_at_ms: Date.now(),
      panel: 'calendar',
      views: [{ view: 'week', observation: observation('Roof') }],
    },
  ])
  expect(observations.recall(calendar('Roof'))).toEqual(saved('o1'))

  await vi.advanceTimersByTimeAsync(5 * MINUTE - 1)
  observations.record(calendar('Roof'))
  expect(fetched).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  observations.record(calendar('Roof'))
  await settle()
  expect(observations.recall(calendar('Roof'))).toEqual(saved('o2'))

  observations.setThread(13)
  expect(observations.recall(calendar('Roof'))).toEqual(pending)
})

test('records that fail to send are sent three times at most, once in each flush', async () => {
  fetched.mockImplementation(async () => new Response('', { status: 500 }))
  const observations = createObservations()
  observations.record(calendar('Roof'))
  for (const attempts of [1, 2, 3, 3]) {
    await Promise.all([observations.flush(), observations.flush()])
    expect(fetched).toHaveBeenCalledTimes(attempts)
  }
  expect(observations.recall({ ...calendar('Roof'), panel: 'files' })).toEqual(unavailable)

  fetched.mockImplementation(async () => Response.json({ id: 'late' }))
  observations.record(calendar('Gutters'))
  await settle()
  expect(observations.recall(calendar('Roof'))).toEqual(pending)
})

test('records that are added during a flush are sent right after it', async () => {
  fetched.mockResolvedValueOnce(new Response('', { status: 500 }))
  const observations = createObservations()
  observations.record(calendar('Roof'))
  observations.record(calendar('Gutters'))
  await settle()
  expect(titles()).toEqual(['Roof', 'Gutters', 'Roof'])
})

test('sending records fails after eight seconds without a response', async () => {
  fetched.mockImplementation(
    (_address, options) =>
      new Promise((_answer, fail) =>
        options?.signal?.addEventListener('abort', () => fail(options.signal?.reason as Error)),
      ),
  )
  const observations = createObservations()
  observations.record(calendar('Roof'))
  await vi.advanceTimersByTimeAsync(7999)
  expect(observations.recall(calendar('Roof'))).toEqual(pending)
  await vi.advanceTimersByTimeAsync(1)
  expect(observations.recall(calendar('Roof'))).toEqual(unavailable)
})

test('a response without an ID isn’t retried, and each request uses the current CSRF token', async () => {
  fetched.mockImplementation(async () => Response.json({}))
  const observations = createObservations()
  observations.record(calendar('Roof'))
  await settle()
  window.Quorvin = { csrfToken: 'renewed', user: { id: 7 } }
  await observations.flush()
  observations.record(calendar('Roof'))
  await settle()
  const tokens = fetched.mock.calls.map(([, options]) =>
    new Headers(options?.headers).get('x-csrf-token'),
  )
  expect(tokens).toEqual(['first', 'renewed'])
})

test('only the IDs of the last hundred sent records are remembered', async () => {
  const observations = createObservations()
  for (let count = 1; count <= 100; count++) observations.record(calendar(`Job ${count}`))
  await settle()
  expect(observations.recall(calendar('Job 1'))).toEqual(saved('o1'))
  observations.record(calendar('Job 101'))
  await settle()
  expect(observations.recall(calendar('Job 1'))).toEqual(pending)
  expect(observations.recall(calendar('Job 2'))).toEqual(saved('o2'))
})

test('records over the size limit are never sent', async () => {
  const observations = createObservations()
  observations.record(calendar('é'.repeat(1_000_000)))
  await settle()
  expect(fetched).not.toHaveBeenCalled()
  expect(observations.recall(calendar('Roof'))).toEqual(unavailable)
})

test.each<[what: string, report: Partial<PanelReport>, facts?: PanelFacts]>([
  ['other panels', { panel: 'files' }],
  ['a panel with unsaved edits', { has_unsaved_edits: true }],
  ['a panel with a pending refresh', { refresh_pending: true }],
  ['a view that is loading', {}, { loading: true }],
  ['a view that is being edited', {}, { dirty: true }],
  ['sample data', {}, { selected: { preview: 'sample' } }],
  ['a view without records', { views: [{ view: 'week' }] }],
])('no records are sent for %s', async (_what, report, facts) => {
  const observations = createObservations()
  const shown = { ...calendar('Roof', facts), ...report }
  observations.record(shown)
  await settle()
  expect(fetched).not.toHaveBeenCalled()
  expect(observations.recall(shown).recall_status).toBe('not_recorded')
})

test('no records are sent if no one is signed in', async () => {
  window.Quorvin = {}
  createObservations().record(calendar('Roof'))
  await settle()
  expect(fetched).not.toHaveBeenCalled()
})

const pending = { observation_id: null, recall_status: 'pending' }
const unavailable = { observation_id: null, recall_status: 'unavailable' }
const saved = (id: string) => ({ observation_id: id, recall_status: 'saved' })

const settle = () => vi.advanceTimersByTimeAsync(0)
const sent = () =>
  fetched.mock.calls.map(([, options]) => JSON.parse(options?.body as string) as SentRecord)
const titles = () => sent().map(({ views }) => views[0]?.observation.records[0]?.title)

interface SentRecord {
  views: { observation: { records: { title: string }[] } }[]
}

const observation = (title: string) => ({
  kind: 'calendar' as const,
  label: 'This week',
  total: 1,
  coverage: 'All appointments.',
  records: [{ title }],
})

const calendar = (title: string, facts: PanelFacts = {}): PanelReport => ({
  panel: 'calendar',
  surface: 'slideout',
  selected: {},
  views: [{ view: 'week', observation: observation(title), ...facts }],
  draft_state_known: false,
  has_unsaved_edits: false,
  refresh_pending: false,
})
