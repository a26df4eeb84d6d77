/*
 * Checks how raw newsletter data is read, filtered by audience and turned into text. Nearly all
 * inputs are sparse objects that pass through `readNewsletterData` first, so the tests also cover
 * how it deals with missing fields.
 */
import { expect, test } from 'vitest'
import {
  getAudienceLabel,
  filterNewsletterDataByAudience,
  isNewsletterScheduled,
  hasNeverUsedNewsletters,
  formatPercentOrDash,
  readNewsletterData,
  getNewsletterTitle,
} from './newsletters.ts'

/**
 * Builds data of a connected account. `provider` is spread last, so a test can add lists or
 * override `connected`.
 */
const desk = (fields: object, provider: object = {}) =>
  readNewsletterData({ ...fields, provider: { connected: true, ...provider } })

test('selecting a newsletter audience filters programs, campaigns and reports, but not templates', () => {
  const { programs, provider, summary } = filterNewsletterDataByAudience(
    desk(
      { programs: [{ id: 1, list_id: 7 }, { id: 2 }], summary: { active: 2 } },
      {
        campaigns: [
          { id: 'a', list_id: '7' },
          { id: 'b', list_id: '8' },
        ],
        reports: [{ id: 'b', list_id: '8' }],
        templates: [{ id: 1, name: 'Plain' }],
      },
    ),
    '7',
  )
  // The number 7 matches the filter '7', and the program without a `list_id` is dropped.
  expect(programs.map(({ id }) => id)).toEqual([1])
  expect(provider.campaigns.map(({ id }) => id)).toEqual(['a'])
  expect(provider.reports).toEqual([])
  expect(provider.templates).toHaveLength(1)
  // Still 2 although one program is left: the summary isn't recounted after filtering.
  expect(summary.active).toBe(2)
})

// A row holds a description, the top-level fields, the provider fields and the expected result. An
// account counts as new only if the absence of drafts is certain, so a missing `has_local_drafts`
// or a failed section gives false.
test.each<[string, object, object, boolean]>([
  ['no data', { has_local_drafts: false }, {}, true],
  [
    'only templates and audiences',
    { has_local_drafts: false },
    { templates: [{ id: 1 }], audiences: [{ id: 7 }] },
    true,
  ],
  ['an unknown number of drafts', {}, {}, false],
  ['a draft', { has_local_drafts: true }, {}, false],
  ['a report', { has_local_drafts: false }, { reports: [{ id: 'a' }] }, false],
  [
    'reports that couldn’t be loaded',
    { has_local_drafts: false },
    { errors: { reports: 'Busy' } },
    false,
  ],
])(
  'detecting accounts that haven’t used newsletters yet: an account with %s',
  (_what, fields, provider, isNew) => {
    expect(hasNeverUsedNewsletters(desk(fields, provider))).toBe(isNew)
  },
)

test('unknown newsletter figures aren’t displayed as 0, and scheduled campaigns are recognized', () => {
  const [known, unknown] = readNewsletterData({
    provider: { audiences: [{ id: 7, name: 'Customers', member_count: 0 }, { id: 8 }] },
  }).provider.audiences.map(getAudienceLabel)
  // A count of 0 is a known figure and is displayed; a missing count is left out.
  expect([known, unknown]).toEqual(['Customers · 0 contacts', 'Mailchimp audience'])
  const { reports } = desk({}, { reports: [{ id: 'a', open_rate: 0 }] }).provider
  expect(
    reports.map(({ open_rate, click_rate }) => [
      formatPercentOrDash(open_rate),
      formatPercentOrDash(click_rate),
    ]),
  ).toEqual([['0%', '—']])
  expect(
    ['schedule', 'scheduled', 'sent'].map((status) => isNewsletterScheduled({ status })),
  ).toEqual([true, true, false])
  expect(getNewsletterTitle({ title: '', subject_line: '' })).toBe('Untitled campaign')
})
