/*
 * Tests the pure functions behind the project panels: status and due date, the draft of the edit
 * form, the brand guide and the filter for change events. Raw input passes through `readEditData`
 * and `readBrandSnapshot` first, so the expectations also cover how these normalize it.
 */
import { expect, test } from 'vitest'
import { formatLocalIsoDate } from '../../lib/time.ts'
import {
  getProjectRequestBody,
  getProjectDraft,
  getMembersAfterCompanyChange,
  readEditData,
} from './edit/draft.ts'
import { isProjectOverdue, getProjectStatusBadge } from './projects.ts'
import { getBrandGuideSections, readBrandSnapshot } from './resources/brand.ts'
import { affectsProjectResources } from './resources/resources.ts'

/**
 * Dates are relative to today because `isProjectOverdue` compares with the current time by
 * default. `setDate` accepts days outside the month, so going back 9 days from the 3rd ends in the
 * previous month.
 */
const dayFromNow = (days: number) => {
  const date = new Date()
  date.setDate(date.getDate() + days)
  return formatLocalIsoDate(date)
}

// A project that is due today isn't late yet. The `on_hold` row proves that an old date alone
// isn't enough.
test.each([
  ['active', -1, true],
  ['active', 0, false],
  ['on_hold', -9, false],
])('a project that is %s and due in %i days is overdue: %s', (status, days, isLate) => {
  const project = { status, due_date: dayFromNow(days) }
  expect(isProjectOverdue(project)).toBe(isLate)
})

// `in_review` isn't a known status, so its label is derived from the key.
test('project statuses have readable labels', () => {
  expect(getProjectStatusBadge('on_hold')).toMatchObject({ label: 'On Hold', tone: 'warning' })
  expect(getProjectStatusBadge('in_review').label).toBe('In Review')
})

/**
 * The name is padded, the date has a time, the budget is text and the members are unsorted; the
 * next test expects all four in normalized form.
 */
const draft = getProjectDraft(
  readEditData({
    project: { id: 1, project_name: ' Roof ', due_date: '2025-03-05 00:00:00', budget: '12.50' },
    project_members: [12, 11],
  }),
)

test('saving a project sends all fields, with null for empty ones', () => {
  expect(getProjectRequestBody(draft)).toMatchObject({
    project_name: 'Roof',
    company_id: null,
    due_date: '2025-03-05',
    start_date: null,
    budget: 12.5,
    notes: null,
    members: [11, 12],
  })
  expect(getProjectRequestBody({ ...draft, budget: '' })).toMatchObject({ budget: null })
})

const { users } = readEditData({
  users: [
    { id: 1, name: 'Maya', role: 'admin' },
    { id: 2, name: 'Dana', role: 'client', company_id: 7 },
    { id: 3, name: 'Joan', role: 'client', company_id: 8 },
  ],
})

// User 99 isn't among the loaded users and is dropped in both cases. Company 7 keeps the admin and
// its own client Dana, but not Joan from company 8.
test.each([
  [7, [1, 2]],
  [null, [1, 2, 3]],
])('changing the company of a project to %s keeps the members %j', (company, stay) => {
  expect(getMembersAfterCompanyChange(company, [1, 2, 3, 99], users)).toEqual(stay)
})

test('the brand guide leaves out empty sections and values', () => {
  const guide = getBrandGuideSections(
    readBrandSnapshot({
      heading_font: 'Lato',
      messaging: { tagline: ' ', tone: 'Short.' },
      palette: [{ hex: '#16324f', cmyk: [90, 70], role: 'Vans' }],
      colors: ['#ffffff'],
    }),
  )
  expect(guide).toEqual([
    { title: 'Typography & fonts', pairs: [['Headline font used in designs', 'Lato']] },
    { title: 'Mission & messaging', pairs: [['Tone & writing style', 'Short.']] },
    {
      title: 'Color specifications',
      pairs: [['Color 1', '#16324f\nRole: Vans\nCMYK: 90 / 70']],
    },
  ])
})

// An event without a domain counts as relevant, and so does one that names the `projects` panel
// despite another domain.
test.each([
  [{}, true],
  [{ domain: 'email_preferences' }, false],
  [{ event: { domain: 'files' } }, true],
  [{ domain: 'trello', panels: ['projects'] }, true],
])(
  'a “resource-changed” event with %j reloads the files and creatives of a project: %s',
  (detail, isConcerned) => {
    expect(affectsProjectResources(detail)).toBe(isConcerned)
  },
)
