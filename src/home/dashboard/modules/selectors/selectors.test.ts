/*
 * Tests the dashboard selectors and the text helpers they sit beside, without rendering anything.
 * Raw, often incomplete sections go through `getDashboardSection` first, so most cases check its
 * defaults together with the selector's own logic. Rows are covered by one table of cases, while
 * cards, routine results and request counts have tests of their own. Time is fixed, which keeps
 * the relative dates in the expected texts stable.
 */
import { expect, test } from 'vitest'
import { getDashboardSection, type RawSections } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import * as business from './business.ts'
import * as departments from './departments.ts'
import * as documents from './documents.ts'
import * as updates from './updates.ts'
import { selectGoalsCard } from './goals.ts'
import * as personal from './personal.ts'
import * as publishing from './publishing.ts'
import { getServiceRequestCountTexts } from './requests.ts'
import { describeRoutineResult } from './routineFinding.ts'

/**
 * The expected texts depend on this moment: a file created on December 20 at 12:00 UTC is exactly
 * "2 days ago", and a record updated at `NOW` itself was "updated this minute".
 */
const NOW = new Date('2026-12-22T12:00:00Z')

/** Returns what a module shows for the given sections, which can be incomplete. */
const runSelector = <Words>(selector: Selector<Words>, sections: object) =>
  selector((name) => getDashboardSection(sections as RawSections, name), NOW)

/**
 * Each case gives only the sections and fields it is about. A missing count is expected to read as
 * 0, and a missing or null list as empty, so `{}` is enough for "no reviews". The expected object
 * is partial too and names just the properties that matter for the case.
 */
const ROWS: [name: string, selector: Selector<unknown>, sections: object, expected: object][] = [
  [
    'one task',
    personal.selectFocusRow,
    { task_summary: { open_due: 1, overdue: 1 } },
    { label: '1 Daily Task need attention', detail: '0 due today · 1 overdue', urgent: true },
  ],
  [
    'no task due',
    personal.selectFocusRow,
    { task_summary: { open_due: 0, overdue: 2 } },
    { label: 'Daily Tasks are clear', urgent: true },
  ],
  [
    'no reminders',
    personal.selectRemindersRow,
    { preferences: { calendar_horizon_weeks: 1 }, reminders: null },
    { label: 'No upcoming reminders', detail: 'Nothing in the next 1 week' },
  ],
  [
    'files without a conversation',
    personal.selectActivityRow,
    {
      recent_activity: {
        uploads: [{ id: 1, name: 'a.pdf', created_at: '2026-12-22T11:00:00Z' }],
        outputs: [{ id: 2, name: 'b.csv', created_at: '2026-12-20T12:00:00Z' }],
      },
    },
    { detail: 'b.csv · 2 days ago', target: { panel: 'files' } },
  ],
  [
    'news without a URL',
    personal.selectNewsRow,
    { news: [{ headline: '' }] },
    { label: 'Latest headline', target: { profile: 'news' } },
  ],
  [
    'contacts without counts',
    business.selectContactsRow,
    { contacts_crm: {} },
    {
      label: '0 visible contacts',
      detail: '0 leads · 0 clients · No external CRM connection is currently active',
      urgent: false,
    },
  ],
  [
    'a competitor search without a lead list',
    business.selectMarketRow,
    {
      market_intelligence: {
        competitor_searches: [{ id: 4, title: 'Roofers', rows_found: 3, updated_at: NOW.toJSON() }],
      },
    },
    {
      label: '0 recent lead lists',
      detail: 'Roofers · 3 results · updated this minute',
      target: { panel: 'marketIntelJob', id: 4 },
    },
  ],
  [
    'operations without projects',
    departments.selectOperationsRow,
    { executive_operations: { actions: { meeting_notes: true }, service_requests: [] } },
    { label: '0 open Service Requests', target: { panel: 'meetingNotes' } },
  ],
  [
    'a tool that the user can’t open',
    departments.selectCommerceRow,
    { commerce: {} },
    { target: 'configure' },
  ],
  [
    'marketing if the user can only open the Website Manager',
    departments.selectMarketingRow,
    { marketing: { actions: { website_manager: true } } },
    { target: { panel: 'websiteManager' } },
  ],
  [
    'a high-risk review',
    documents.selectReviewsRow,
    { document_intelligence: { reviews: [{ id: 3, name: 'Lease', risk: 'high', findings: 2 }] } },
    { urgent: true, detail: 'Lease · high risk · 2 findings' },
  ],
  ['no reviews', documents.selectReviewsRow, {}, { target: { file: 'attach' }, urgent: false }],
  [
    'an update with both a URL and a panel',
    updates.selectUpdatesRow,
    { recent_updates: [{ label: 'Done', url: 'https://a.example', panel: 'files' }] },
    { label: '1 recent update or output', detail: 'Done', target: { link: 'https://a.example' } },
  ],
  [
    'a post that has a date but no time',
    publishing.selectPostsRow,
    { website_posts: { posts: [{ id: 1, title: 'Roofs', scheduled_date: '2026-12-24' }] } },
    { detail: 'Roofs · Dec 24' },
  ],
  [
    'no articles',
    publishing.selectBlogRow,
    {},
    { label: 'Quorvin Blog', target: { link: '/blog' } },
  ],
]

test.each(ROWS)(
  'the dashboard row for %s shows the expected texts and link',
  (_name, selector, sections, expected) => {
    // `toMatchObject` ignores properties that the case doesn't mention, so a change to an unlisted
    // text won't fail here. Add the property to the case if it needs protection.
    expect(runSelector(selector, sections)).toMatchObject(expected)
  },
)

/**
 * Runs the whole card for a single goal, because the functions that work out the detail and the
 * percentage aren't exported. The id is filled in so that the cases can leave it out.
 */
const getGoalLine = (goal: object) => {
  // `groups` is optional in the card's type, hence the fallback to an empty array.
  const [group] =
    runSelector(selectGoalsCard, { goals: { items: [{ id: 1, ...goal }] } }).groups ?? []
  return group?.lines[0]
}

// The first two cases go past either end: 100 * 15 / 10 = 150 is limited to 100, and 100 * -5 / 10
// = -50 to 0. The third has its numbers as strings, and 100 * 31 / 40 = 77.5 is rounded to 78. In
// the fourth, start equals target, so 0 / 0 has no percentage although the detail is still shown.
test.each([
  [{ start: 10, target: 20, current: 25 }, '25 · Target 20', 100],
  [{ start: 10, target: 20, current: 5 }, '5 · Target 20', 0],
  [{ start: '0', target: '40', current: '31', unit: 'roofs' }, '31 roofs · Target 40', 78],
  [{ start: 20, target: 20, current: 20 }, '20 · Target 20', undefined],
  [{ start: 0, target: 9, current: null }, 'Ready for your next update', undefined],
  [
    { tracking_type: 'text', text_target: 'All' },
    'Ready for your next update · Target: All',
    undefined,
  ],
])('the goal %j is shown as "%s"', (record, detail, progress) => {
  // An undefined progress is compared as well, so a goal that wrongly got a number would fail.
  expect(getGoalLine(record)).toMatchObject({ detail, progress })
})

test('the finance card rounds amounts and shows a bar for every category', () => {
  // The largest total sets the scale. 500 gives a share of 100, while 5 would be 1 percent and 0
  // nothing at all. Both are expected as 4, so that their bars remain visible.
  const top_categories = [500, 5, 0].map((total) => ({ name: String(total), total }))
  const card = runSelector(departments.selectFinanceCard, {
    finance: { expenses: { month_expenses: 'many', month_income: 2.5, top_categories } },
  })
  expect(card.categories.map(({ share }) => share)).toEqual([100, 4, 4])
  // An amount that isn't a number counts as 0, and 2.5 is rounded up to "$3". The third tile holds
  // a plain number, not a dollar text.
  expect(card.tiles?.map(({ value }) => value)).toEqual(['$0', '$3', 0])
  // The section grants no actions, so no buttons are expected.
  expect(card.buttons).toEqual([])
})

test('the sales card shows “$0” for a quote of zero dollars, and no amount for a quote without one', () => {
  // Zero and null are both falsy, so a simple truth check in the selector would drop the "$0" that
  // the first quote needs. The two quotes differ only in id and amount.
  const quotes = [0, null].map((amount, index) => ({
    id: index + 1,
    client_name: 'Joan',
    subject: 'Gutters',
    status: 'new',
    priority: 'high',
    amount,
  }))
  // `groups` is renamed to `lines` here, so the lines themselves are one level further down, in
  // the first group.
  const { groups: lines, buttons } = runSelector(business.selectSalesCard, { sales: { quotes } })
  expect(lines?.[0]?.lines.map(({ detail }) => detail)).toEqual([
    'new · high priority · $0',
    'new · high priority',
  ])
  expect(buttons?.at(-1)?.target).toEqual({ file: 'attach' })
})

test('a business plan in the Market Intelligence module opens its conversation, if it has one', () => {
  // The documents get the ids 1 and 2, and only the first has a conversation. The second must open
  // the research panel instead, with its own id and its kind as `extra`.
  const research_documents = [7, null].map((thread_id, index) => ({
    id: index + 1,
    kind: 'business_plan',
    thread_id,
  }))
  const card = runSelector(business.selectMarketCard, {
    market_intelligence: { research_documents },
  })
  expect(card.groups?.[0]?.lines.map(({ target }) => target)).toEqual([
    { conversation: 7 },
    { panel: 'marketIntelResearch', id: 2, extra: 'business_plan' },
  ])
})

/**
 * Builds the error message of a run with five steps. It contains "0 failed" on purpose: the
 * failure rule looks for a number that starts with 1 to 9, so this text must not trigger it.
 */
const formatPartialResult = (done: number, atLimits: number) =>
  `[partial_result] ${done}/5 steps completed; ${atLimits} stopped at limits, 0 failed, 0 skipped. See the report for remaining gaps.`

// The first two cases differ in one number. 3 completed and 2 stopped account for all 5 steps, so
// the run counts as partial, but with 1 stopped a step is missing and the time limit decides the
// label. The unresolved review wins over "1 failed" because its rule comes earlier. "12failed"
// lacks the space that the failure pattern requires, so the run is simply completed.
test.each([
  ['aborted_time', formatPartialResult(3, 2), 'Results available · Coverage limited'],
  ['aborted_time', formatPartialResult(3, 1), 'Stopped at limit · Review coverage'],
  ['success', '[review_unresolved] 1 failed', 'Review notes'],
  ['success', '1 failed', 'Needs attention'],
  ['success', '0 failed', 'Completed'],
  ['success', '12failed', 'Completed'],
  ['cancelled', '', 'Cancelled'],
  ['', '', 'Result available'],
])(
  'a routine run with status %s and error "%s" is labeled %s',
  (run_status, error_message, label) => {
    // The summary has no notice about unfinished work. The case with an empty status therefore
    // passes every rule and gets the fallback label.
    const outcome = { summary: 'Two offers', run_status, error_message }
    expect(describeRoutineResult(outcome).label).toBe(label)
  },
)

/**
 * Has to match the `UNFINISHED` pattern word for word, or the first two cases below would keep the
 * notice in their excerpts.
 */
const BANNER = '⚠️ Some requested work did not finish. Partial output and limitations follow.'

// In the first case the notice, both dividers and the bold marks disappear, and the line breaks
// become single spaces. With the notice alone, nothing is left and the fallback text appears. The
// third text has 311 characters and is cut at its space, at position 250. The fourth has no space,
// so it is cut at 280.
test.each([
  [`${BANNER}\n\n---\n**Two** offers\n\n---\n\nMore`, 'Two offers More'],
  [BANNER, 'Open the run history to review this result.'],
  [`${'a'.repeat(250)} ${'b'.repeat(60)}`, `${'a'.repeat(250)}…`],
  ['c'.repeat(300), `${'c'.repeat(280)}…`],
])('the routine report %j is shortened to %j', (summary, excerpt) => {
  expect(describeRoutineResult({ summary, run_status: '', error_message: '' }).excerpt).toBe(
    excerpt,
  )
})

test('the dashboard counts unread service requests by channel', () => {
  // The cast is needed because the unread requests consist of ids alone: only their number matters
  // for the notice.
  const requests = getDashboardSection(
    {
      service_requests: {
        unread: 9,
        unread_by_channel: { phone: 2, email: 1, widget: 3, chat: 1 },
        recent_unread: [1, 2, 3, 4, 5].map((id) => ({ id })),
      },
    } as unknown as RawSections,
    'service_requests',
  )
  // Widget 3 and chat 1 make up "Other 4". The notice appears because 9 unread requests are more
  // than the 5 in the list.
  expect(getServiceRequestCountTexts(requests)).toMatchObject({
    channels: 'Phone 2 · Email 1 · Other 4',
    moreNotice: 'Showing the latest 5 of 9 unread requests.',
  })
})
