import { expect, test } from 'vitest'
import { formatLocalIsoDateTime } from '../../lib/time.ts'
import {
  getTargetProgress,
  readSales,
  parseYear,
  getMonthlySalesAndTargets,
  isValidAmount,
} from './performance/sales.ts'
import {
  toLeadRequestFields,
  convertFollowUpTimeToUtc,
  EMPTY_DRAFT,
  leadToDraft,
} from './leadDraft.ts'
import {
  formatCloseDate,
  getDetailsMissingInTitle,
  formatFollowUpTime,
  leadDisplayTitle,
  readTrackedLead,
  formatDealValue,
} from './tracked.ts'

const createLead = (fields: object) => readTrackedLead({ id: 7, revision: 2, ...fields })!

test.each([
  [{ title: 'NEW lead', contact_name: 'Mina Farouk' }, 'Mina Farouk'],
  [{ title: 'Lead' }, 'Lead'],
  [{ title: '' }, 'Untitled lead'],
  [{ title: '  ' }, '  '],
  [{ title: 'Individual', company: 'Voss Garage' }, 'Voss Garage'],
  [{ title: 'Lead time', contact_name: 'Mina' }, 'Lead time'],
])('the lead %j has the title %j', (fields, title) => {
  expect(leadDisplayTitle(createLead(fields))).toBe(title)
})

test('lead lists show “Value not set” and “Date not set” for missing values, and don’t repeat the title as the contact', () => {
  const lead = createLead({
    title: '',
    contact_name: 'Ada',
    company: 'Individual',
    email: 'a@b.example',
  })
  expect(getDetailsMissingInTitle(lead)).toEqual({ nameAndCompany: [], email: 'a@b.example' })
  expect(formatDealValue(createLead({ deal_value: '4200', currency: 'USD' }))).toBe('USD 4,200.00')
  expect(formatDealValue(createLead({ deal_value: null }))).toBe('Value not set')
  expect(formatCloseDate(createLead({ stage: 'won', closed_at: '2025-03-05 00:00:00' }))).toBe(
    'Closed: Mar 5, 2025',
  )
  expect(formatCloseDate(createLead({ stage: 'new' }))).toBe('Expected: Date not set')
})

test('the follow-up time of a lead is saved in UTC and edited in local time', () => {
  const time = new Date('2025-03-01T14:00:00Z')
  const draft = leadToDraft(createLead({ follow_up_at: '2025-03-01 14:00:00', deal_value: 1500 }))
  expect(draft).toMatchObject({ follow_up_at: formatLocalIsoDateTime(time), deal_value: '1500' })
  expect(draft.assigned_user_id).toBe('')
  const inUtc = { follow_up_at: time.toISOString() }
  expect(toLeadRequestFields({ follow_up_at: draft.follow_up_at })).toEqual(inUtc)
  expect(convertFollowUpTimeToUtc(draft)).toMatchObject(inUtc)
  expect(formatFollowUpTime('soon')).toBe('Not scheduled')
})

test('creating a lead sends all fields, except for the assignment if no salesperson was selected', () => {
  const sent = toLeadRequestFields({ ...EMPTY_DRAFT, title: 'Roof', budget: '12.5' })
  expect(Object.keys(sent)).toHaveLength(16)
  expect(sent).toMatchObject({ company: '', budget: 12.5, deal_value: null, closed_at: null })
  expect(sent).toMatchObject({ follow_up_at: null, currency: 'USD', stage: 'new' })
  expect(toLeadRequestFields({ assigned_user_id: '12' })).toEqual({ assigned_user_id: 12 })
})

const { months } = readSales({
  months: [
    { month: '2025-01', actual: '100', target: 80 },
    { month: '2025-02', actual: 50, target: '70.5' },
    { month: '2025-03', actual: 25, target: null },
    { month: '2025-04', actual: 0, target: 10 },
  ],
})

test('cumulative sales targets end at the first month without a target, but cumulative sales continue', () => {
  const sales = (isCumulative: boolean) =>
    getMonthlySalesAndTargets(months, isCumulative).map(({ actual, target }) => [actual, target])
  expect(sales(true)).toEqual([
    [100, 80],
    [150, 150.5],
    [175, null],
    [175, null],
  ])
  expect(sales(false)[3]).toEqual([0, 10])
})

test.each([
  [
    { actual: 1500, target: 1000 },
    { percent: 150, differenceToTarget: 500 },
  ],
  [
    { actual: 500, target: 0 },
    { target: 0, percent: null, differenceToTarget: 500 },
  ],
  [
    { actual: 500, target: null },
    { target: null, percent: null, differenceToTarget: null },
  ],
])('a month with the sales and target %j has the progress %j', (month, progress) => {
  const [monthSummary] = readSales({ months: [{ month: '2025-01', ...month }] }).months
  expect(getTargetProgress(monthSummary!)).toMatchObject(progress)
})

test('sales targets must be numbers without signs or commas and with at most two decimals, and years must be between 2000 and 2100', () => {
  expect(['12.3', '1000'].every(isValidAmount)).toBe(true)
  expect(['12.345', '-5', '1,000', '1e3', ''].some(isValidAmount)).toBe(false)
  expect(['1999', '202', '2026.5', '2026'].map(parseYear)).toEqual([null, null, null, 2026])
})
