/*
 * Checks which displayed records the queue sends to the service and what it then reports about
 * looking them up. Each test creates its own queue, records built reports, lets the pending
 * promises run with `settlePromises`, and inspects the `fetch` calls or the recall status. Time,
 * `fetch` and the session on `window` are replaced before each test and restored after it.
 * Recording starts sending by itself, so most tests never call `flush`.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { PanelFacts } from './facts.ts'
import { createPanelObservationQueue } from './observations.ts'
import type { PanelReport } from './report.ts'

const MINUTE = 60_000
const fetched = vi.fn<typeof fetch>()

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('fetch', fetched)
  vi.stubGlobal('window', { Quorvin: { csrfToken: 'first', user: { id: 7 } } })
  // Starts again for each test, so the first saved report has the ID `o1`, the second `o2`. A new
  // `Response` is built per call because a body can be read only once.
  let saved = 0
  fetched.mockReset().mockImplementation(async () => Response.json({ id: `o${++saved}` }))
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('displayed records that haven’t changed are sent to the service again only after five minutes', async () => {
  const observations = createPanelObservationQueue()
  observations.setThread(12)
  observations.record(buildCalendarReport('Roof'))
  // The first entry stays in the queue until its request has finished, so this one is recognized
  // as a duplicate by its key and dropped.
  observations.record(buildCalendarReport('Roof'))
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(pending)
  await settlePromises()
  expect(getSentRecords()).toEqual([
    {
      actor_id: 7,
      schema: 'qv_panel_observation_v1',
      thread_id: 12,
      captured_at_ms: Date.now(),
      panel: 'calendar',
      views: [{ view: 'week', observation: buildObservation('Roof') }],
    },
  ])
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(buildSavedRecall('o1'))

  // An ID counts as recent for less than 300,000 ms. At 299,999 ms recording does nothing, and one
  // millisecond later the same records are sent again.
  await vi.advanceTimersByTimeAsync(5 * MINUTE - 1)
  observations.record(buildCalendarReport('Roof'))
  expect(fetched).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(1)
  observations.record(buildCalendarReport('Roof'))
  await settlePromises()
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(buildSavedRecall('o2'))

  // The conversation is part of the key, so the ID saved for conversation 12 doesn't count for 13.
  observations.setThread(13)
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(pending)
})

test('if displayed records can’t be sent to the service, sending is tried three times at most, once per flush', async () => {
  fetched.mockImplementation(async () => new Response('', { status: 500 }))
  const observations = createPanelObservationQueue()
  observations.record(buildCalendarReport('Roof'))
  // Recording has already started the first attempt, which both `flush` calls of the first round
  // join. Each further round makes one attempt, as simultaneous calls share a promise. After the
  // third failure the entry leaves the queue, so the fourth round sends nothing.
  for (const attempts of [1, 2, 3, 3]) {
    await Promise.all([observations.flush(), observations.flush()])
    expect(fetched).toHaveBeenCalledTimes(attempts)
  }
  // A failed save is reported for whatever panel is asked about, even one whose records are never
  // sent.
  expect(observations.getRecallStatus({ ...buildCalendarReport('Roof'), panel: 'files' })).toEqual(
    unavailable,
  )

  // A save that returns an ID clears the failure. The records of Roof were given up but now count
  // as pending again.
  fetched.mockImplementation(async () => Response.json({ id: 'late' }))
  observations.record(buildCalendarReport('Gutters'))
  await settlePromises()
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(pending)
})

test('displayed records that are queued during a request are sent right after it', async () => {
  fetched.mockResolvedValueOnce(new Response('', { status: 500 }))
  const observations = createPanelObservationQueue()
  observations.record(buildCalendarReport('Roof'))
  // The running flush works on a copy of the queue that holds only Roof. When Roof fails, it moves
  // behind Gutters, and as Gutters has had no attempt yet, a second flush follows at once and
  // sends both.
  observations.record(buildCalendarReport('Gutters'))
  await settlePromises()
  expect(getSentTitles()).toEqual(['Roof', 'Gutters', 'Roof'])
})

test('sending a panel’s displayed records to the assistant fails after eight seconds without a response', async () => {
  // This request never answers and fails only when its signal is aborted, so the test depends on
  // the client's timeout.
  fetched.mockImplementation(
    (_address, options) =>
      new Promise((_answer, fail) =>
        options?.signal?.addEventListener('abort', () => fail(options.signal?.reason as Error)),
      ),
  )
  const observations = createPanelObservationQueue()
  observations.record(buildCalendarReport('Roof'))
  await vi.advanceTimersByTimeAsync(7999)
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(pending)
  await vi.advanceTimersByTimeAsync(1)
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(unavailable)
})

test('sending displayed records isn’t retried if the response has no ID, and each request uses the current CSRF token', async () => {
  fetched.mockImplementation(async () => Response.json({}))
  const observations = createPanelObservationQueue()
  observations.record(buildCalendarReport('Roof'))
  await settlePromises()
  window.Quorvin = { csrfToken: 'renewed', user: { id: 7 } }
  // The answer without an ID counted as sent, so the queue is empty and this sends nothing.
  // Recording again does send, because no ID was remembered. That makes two tokens in total.
  await observations.flush()
  observations.record(buildCalendarReport('Roof'))
  await settlePromises()
  const tokens = fetched.mock.calls.map(([, options]) =>
    new Headers(options?.headers).get('x-csrf-token'),
  )
  expect(tokens).toEqual(['first', 'renewed'])
})

test('only the IDs of the last hundred panel reports that were sent to the service are remembered', async () => {
  const observations = createPanelObservationQueue()
  // Entries are sent one after another in the order of recording, so the numbers of the IDs match
  // those of the jobs.
  for (let count = 1; count <= 100; count++)
    observations.record(buildCalendarReport(`Job ${count}`))
  await settlePromises()
  expect(observations.getRecallStatus(buildCalendarReport('Job 1'))).toEqual(buildSavedRecall('o1'))
  // The 101st ID pushes out the one saved first. Looking up Job 1 just before doesn't protect it,
  // since reading leaves the order unchanged.
  observations.record(buildCalendarReport('Job 101'))
  await settlePromises()
  expect(observations.getRecallStatus(buildCalendarReport('Job 1'))).toEqual(pending)
  expect(observations.getRecallStatus(buildCalendarReport('Job 2'))).toEqual(buildSavedRecall('o2'))
})

test('the records that a panel displays aren’t sent to the service if they are over the size limit', async () => {
  const observations = createPanelObservationQueue()
  // The limit counts bytes: `é` takes two in UTF-8, so this title has 2,000,000 bytes and exceeds
  // 1,900,000, although it has only 1,000,000 characters.
  observations.record(buildCalendarReport('é'.repeat(1_000_000)))
  await settlePromises()
  expect(fetched).not.toHaveBeenCalled()
  expect(observations.getRecallStatus(buildCalendarReport('Roof'))).toEqual(unavailable)
})

// Each row changes one thing about a report that would otherwise be sent: `report` replaces
// top-level properties, `facts` adds to its only view.
test.each<[what: string, report: Partial<PanelReport>, facts?: PanelFacts]>([
  ['other panels', { panel: 'files' }],
  ['a panel with unsaved edits', { has_unsaved_edits: true }],
  ['a panel with a pending refresh', { refresh_pending: true }],
  ['a view that is loading', {}, { loading: true }],
  ['a view that is being edited', {}, { dirty: true }],
  ['sample data', {}, { selected: { preview: 'sample' } }],
  ['a view without records', { views: [{ view: 'week' }] }],
])('no records are sent for %s', async (_what, report, facts) => {
  const observations = createPanelObservationQueue()
  const shown = { ...buildCalendarReport('Roof', facts), ...report }
  observations.record(shown)
  await settlePromises()
  expect(fetched).not.toHaveBeenCalled()
  expect(observations.getRecallStatus(shown).recall_status).toBe('not_recorded')
})

test('displayed records aren’t sent to the service if no one is signed in', async () => {
  // Without a user the actor ID becomes `NaN`, and the queue drops the report before creating an
  // entry.
  window.Quorvin = {}
  createPanelObservationQueue().record(buildCalendarReport('Roof'))
  await settlePromises()
  expect(fetched).not.toHaveBeenCalled()
})

/**
 * The constants from here on can stand below the tests because test callbacks run after the module
 * has been evaluated. The table of `test.each` is evaluated immediately and can't use them.
 */
const pending = { observation_id: null, recall_status: 'pending' }
const unavailable = { observation_id: null, recall_status: 'unavailable' }
const buildSavedRecall = (id: string) => ({ observation_id: id, recall_status: 'saved' })

/**
 * Runs the timers that are due and the waiting promise callbacks without moving the clock, so
 * `Date.now()` stays the same.
 */
const settlePromises = () => vi.advanceTimersByTimeAsync(0)
const getSentRecords = () =>
  fetched.mock.calls.map(([, options]) => JSON.parse(options?.body as string) as SentRecord)
const getSentTitles = () =>
  getSentRecords().map(({ views }) => views[0]?.observation.records[0]?.title)

interface SentRecord {
  views: { observation: { records: { title: string }[] } }[]
}

const buildObservation = (title: string) => ({
  kind: 'calendar' as const,
  label: 'This week',
  total: 1,
  coverage: 'All appointments.',
  records: [{ title }],
})

/**
 * `facts` is spread last, so it can override the view's name and observation as well as add flags
 * such as `loading`.
 */
const buildCalendarReport = (title: string, facts: PanelFacts = {}): PanelReport => ({
  panel: 'calendar',
  surface: 'slideout',
  selected: {},
  views: [{ view: 'week', observation: buildObservation(title), ...facts }],
  draft_state_known: false,
  has_unsaved_edits: false,
  refresh_pending: false,
})
