import { expect, test } from 'vitest'
import { saveFollowup } from './messageActions.ts'
import {
  headlineOf,
  readEmail,
  readReportRun,
  withCorrection,
  type ReportPage,
  type ReportRun,
} from './report.ts'

const RUN = readReportRun({
  status: 'ready',
  scope: 'newest',
  requested_count: 1000,
  fetched_count: 24,
  priority_count: 2,
  useful_count: 6,
})
const asked = (filters: Record<string, string>) => ({
  manual_request: { count: 50, label: 'Asked', filters },
})

test.each<[headline: string, Partial<ReportRun>]>([
  ['24 newest unread checked', {}],
  ['24 newest unread checked of 1,064 in scope', { selected_scope_total: 1064 }],
  ['24 matching messages reviewed', asked({ name: 'Dana' })],
  ['24 newest unread checked', asked({ name: '', topic: 'roofs' })],
  ['1 search match saved', { scope: 'search', fetched_count: 1, selected_scope_total: 9 }],
  ['0 search matches saved', { scope: 'search', fetched_count: 0 }],
  ['1,000-message bounded review running', { status: 'running' }],
  ['Search queued · up to 1,000 matches', { status: 'queued', scope: 'search' }],
  ['Check could not be completed', { status: 'failed' }],
  ['Stop requested', { status: 'failed', stopped: true }],
])('a report is headed “%s”', (headline, run) => {
  expect(headlineOf({ ...RUN, ...run })).toBe(headline)
})

test('a new status holds for the whole conversation, a new rating for one email', () => {
  const email = (id: number, key: string) =>
    readEmail({ id, category: 'useful', conversation: { key, state: 'review', version: 1 } })!
  const items = [email(1, 'roof'), email(2, 'roof'), email(3, 'gutters')]
  const last: ReportPage = { run: RUN, items, hasMore: false, nextOffset: 0 }
  const shown = { items, last }

  const done = { key: 'roof', state: 'done', version: 2, follow_up_at: '', can_undo: true }
  const answered = withCorrection(shown, 1, { conversation: done, category: '', counts: {} })
  expect(answered.items.map(({ conversation }) => conversation?.state)).toEqual([
    'done',
    'done',
    'review',
  ])
  const rated = withCorrection(shown, 1, {
    conversation: null,
    category: 'priority',
    counts: { priority_count: 3 },
  })
  expect(rated.items.map(({ category }) => category)).toEqual(['priority', 'useful', 'useful'])
  expect(rated.last.run).toMatchObject({ priority_count: 3, useful_count: 6 })
})

test.each([
  ['', 'Choose a reminder date and time.'],
  ['2020-01-01T10:00', 'This time has passed. Choose a later one.'],
])('nobody is reminded at “%s”', async (due, said) => {
  const place = { run: 'a', item: 1, threadId: null }
  await expect(saveFollowup(place, 'waiting', due)).rejects.toThrow(said)
})
