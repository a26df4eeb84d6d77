import { afterEach, expect, test, vi } from 'vitest'
import { requestMailboxAction, saveFollowupReminder } from './messageActions.ts'
import { runSenderAction, applyCorrectionToReport } from './emailChanges.ts'
import { readEmail, readReviewSummary, type ReportPage, type ReviewSummary } from './report.ts'
import { getEmailReviewStatusText } from './reportTexts.ts'

afterEach(() => vi.unstubAllGlobals())

const RUN = readReviewSummary({
  status: 'ready',
  scope: 'newest',
  requested_count: 1000,
  fetched_count: 24,
  priority_count: 2,
  useful_count: 6,
})
const createManualRequest = (filters: Record<string, string>) => ({
  manual_request: { count: 50, label: 'Asked', filters },
})

test.each<[headline: string, Partial<ReviewSummary>]>([
  ['24 newest unread checked', {}],
  ['24 newest unread checked of 1,064 in scope', { selected_scope_total: 1064 }],
  ['24 matching messages reviewed', createManualRequest({ name: 'Dana' })],
  ['24 newest unread checked', createManualRequest({ name: '', topic: 'roofs' })],
  ['1 search match saved', { scope: 'search', fetched_count: 1, selected_scope_total: 9 }],
  ['0 search matches saved', { scope: 'search', fetched_count: 0 }],
  ['1,000-message bounded review running', { status: 'running' }],
  ['Search queued · up to 1,000 matches', { status: 'queued', scope: 'search' }],
  ['Check could not be completed', { status: 'failed' }],
  ['Stop requested', { status: 'failed', stopped: true }],
])('email report headline: “%s”', (headline, run) => {
  expect(getEmailReviewStatusText({ ...RUN, ...run })).toBe(headline)
})

test('email report: a new status applies to the whole conversation, a new rating only to one email', () => {
  const createEmail = (id: number, key: string) =>
    readEmail({ id, category: 'useful', conversation: { key, state: 'review', version: 1 } })!
  const items = [createEmail(1, 'roof'), createEmail(2, 'roof'), createEmail(3, 'gutters')]
  const lastResponse: ReportPage = { review: RUN, items, hasMore: false, nextOffset: 0 }
  const shown = { items, lastResponse }

  const done = { key: 'roof', state: 'done', version: 2, follow_up_at: '', can_undo: true }
  const answered = applyCorrectionToReport(shown, 1, {
    conversation: done,
    category: '',
    counts: {},
  })
  expect(answered.items.map(({ conversation }) => conversation?.state)).toEqual([
    'done',
    'done',
    'review',
  ])
  const rated = applyCorrectionToReport(shown, 1, {
    conversation: null,
    category: 'priority',
    counts: { priority_count: 3 },
  })
  expect(rated.items.map(({ category }) => category)).toEqual(['priority', 'useful', 'useful'])
  expect(rated.lastResponse.review).toMatchObject({ priority_count: 3, useful_count: 6 })
})

const PLACE = { reviewUuid: 'a', emailId: 1, threadId: null, messageKey: 'a 1' }

test.each<[what: string, first: () => Promise<unknown>, between: () => Promise<unknown>]>([
  [
    'a reply draft',
    () => requestMailboxAction(PLACE, 'draft', { instructions: 'Tom comes at ten.' }),
    () => requestMailboxAction(PLACE, 'mark_read', {}),
  ],
  [
    'a contact',
    () => runSenderAction(PLACE, 'add_contact', 'client'),
    () => runSenderAction(PLACE, 'always_show', 'client'),
  ],
])(
  'email actions: a retry after a lost response reuses the request id, even after another action: %s',
  async (_, order, between) => {
    const ids: unknown[] = []
    vi.stubGlobal(
      'fetch',
      async (address: string, { headers, body }: { headers: HeadersInit; body: string }) => {
        const inBody = (JSON.parse(body) as Record<string, unknown>)['client_request_id']
        if (!address.endsWith('/focus'))
          ids.push(inBody ?? new Headers(headers).get('X-Client-Request-Id'))
        throw new TypeError('Lost.')
      },
    )
    for (const press of [order, between, order]) await press().catch(() => {})
    expect(ids).toEqual([expect.stringMatching(/./), expect.stringMatching(/./), ids[0]])
    expect(ids[1]).not.toBe(ids[0])
  },
)

test.each([
  ['', 'Choose a reminder date and time.'],
  ['2020-01-01T10:00', 'That time has already passed. Choose a later one.'],
])('a follow-up reminder needs a time in the future: “%s” is rejected', async (due, said) => {
  await expect(saveFollowupReminder(PLACE, 'waiting', due)).rejects.toThrow(said)
})
