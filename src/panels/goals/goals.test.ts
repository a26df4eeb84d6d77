/*
 * Checks the plain functions behind the goals panel, without rendering a component or sending a
 * request. Cases about stored goals pass raw fields through `readGoal`, so they also cover how
 * missing or invalid fields are read; chart points, drafts and tool usages are built directly. In
 * the tables, the inputs of a row come before the expected results. No case relies on state left
 * by another.
 */
import { expect, test } from 'vitest'
import { checkFields } from '../../kit/data/index.ts'
import { CHECK_IN_RULES, getCheckInSavedMessage } from './check-ins/rules.ts'
import { getToolOptionGroups, getToolUsageLabel, type GoalToolUsage } from './connections/tools.ts'
import { toGoalDraft, clearUnusedMetricFields, isGoalDraftComplete } from './editor/draft.ts'
import { getGoalSummaryText, formatLatestAndTargetValues } from './progress/summary.ts'
import { getChartCoordinates } from './progress/plot.ts'
import type { ProgressPoint } from './progress/records.ts'
import { readGoal, type Goal } from './records.ts'
import { formatSignedChange, hourLabel } from './format.ts'

/**
 * Supplies an id so that a case lists only the fields it's about. The `!` is there because the
 * result type of `readGoal` allows for no goal.
 */
const createGoal = (fields: object): Goal => readGoal({ id: 1, ...fields })!

/**
 * The drawing area is 24 units high, and y grows downwards: the lowest value is at 29 and the
 * highest at 5. A single reading has no time span to spread over, so it's placed at `alone`.
 */
const AREA = { left: 5, right: 235, top: 5, bottom: 29, alone: 120 }
/**
 * Months count from 0 in `Date.UTC`, so `createPoint(3, 5)` is a reading of 5 on January 3.
 */
const createPoint = (day: number, value: number): ProgressPoint => ({
  at: Date.UTC(2026, 0, day),
  value,
  extracted: false,
  time_source: '',
  interval_minutes: null,
})

test.each([
  ['a single reading is a dot in the middle', [createPoint(1, 4)], null, '', 'M120 29h0', null],
  [
    'the vertical scale includes the target',
    [createPoint(1, 0), createPoint(3, 5)],
    10,
    'M5 29L235 17',
    null,
    5,
  ],
  [
    'equal values are at the bottom',
    [createPoint(1, 7), createPoint(2, 7)],
    7,
    'M5 29L235 29',
    null,
    29,
  ],
])('progress chart: %s', (_name, points, target, line, dots, targetY) => {
  // In the second case the scale runs from 0 to the target 10, so the reading 5 is halfway up: 29
  // - 24 × 5 / 10 = 17. Without the target in the scale, it would be at the top.
  const drawn = getChartCoordinates(points, target, AREA)
  // `dots` is compared only where a row gives a value; null means that the row makes no statement
  // about it.
  expect(drawn).toMatchObject({ line, targetY, ...(dots && { dots }) })
})

test.each([
  [{ tracking_type: 'number', metric_current: 6, metric_unit: 'deals' }, '6 deals', '— deals'],
  [{ metric_unit: 'kg', metric_target: 1200 }, '— kg', '1,200 kg'],
  [{ tracking_type: 'text', text_current: '', text_target: '120/80' }, '', '120/80'],
  [{ progress_source: { latest: { value: 3 } } }, '3', 'Not set'],
  [{ tracking_type: 'text' }, 'Awaiting an update', 'Not set'],
])('the goal %j shows the latest value “%s” and the target “%s”', (stored, latest, target) => {
  // An empty stored text stays empty, while a text that was never stored becomes “Awaiting an
  // update”. A number goal without a value shows a dash before its unit instead.
  expect(formatLatestAndTargetValues(createGoal(stored))).toEqual({ latest, target })
})

test.each([
  [{ record_count: 1, reading_count: 0 }, '1 entry'],
  [{ record_count: 3, reading_count: 2 }, '2 readings · 3 entries'],
  [{ record_count: 3, series: [{ count: 2 }] }, '2 readings · 3 entries'],
  [{}, ''],
])('in the list, a goal with the progress %j shows “%s”', (progress_graphics, words) => {
  // Readings are counted from `reading_count` or, in the third row, from the `count` of the
  // series. With no readings, only the entries are mentioned, and without any records the text is
  // empty.
  expect(getGoalSummaryText(createGoal({ progress_graphics }))).toBe(words)
})

test('steps and links of a goal can have strings as ids', () => {
  const named = { steps: [{ id: 's1' }], outputs: [{ id: 'o1' }] }
  expect(createGoal(named)).toMatchObject(named)
})

test('missing and invalid fields of a goal get default values', () => {
  // `{` isn't complete JSON, so parsing it fails. The goal must still be readable, with the
  // default kind of help and an empty list of series.
  const { checkInSettings, progress } = createGoal({
    support_help_json: '{',
    progress_graphics: null,
  })
  expect(checkInSettings.help).toEqual(['check_in'])
  expect(progress.series).toEqual([])
})

test('only goals that are tracked with a number require a unit', () => {
  // `as const` keeps the type of `tracking_type` at the literal 'number'; as a plain string it
  // wouldn't fit a draft.
  const draft = { ...toGoalDraft(null), title: 'Run', tracking_type: 'number' as const }
  expect(isGoalDraftComplete(draft)).toBe(false)
  // Choosing 'custom' doesn't count as a unit by itself.
  expect(isGoalDraftComplete({ ...draft, metric_unit: 'custom' })).toBe(false)
  const whole = { ...draft, metric_unit: 'miles', metric_target: 30 }
  expect(isGoalDraftComplete(whole)).toBe(true)
  expect(clearUnusedMetricFields(whole)).toEqual(whole)
  // After a switch to another way of tracking, the unit and target are emptied, so that values
  // from the number fields aren't kept.
  expect(clearUnusedMetricFields({ ...whole, tracking_type: 'none' })).toMatchObject({
    metric_unit: '',
    metric_target: null,
  })
})

test.each([
  [{}, ['next_check_at', 'bell']],
  [{ next_check_at: '2027-01-04T09:00' }, ['bell']],
  [{ next_check_at: '2027-01-04T09:00', email: true }, []],
  [{ mode: 'asked' as const }, []],
])('a check-in schedule with %j shows errors for %j', (chosen, missing) => {
  const { checkInSettings } = createGoal({ support_mode: 'scheduled' })
  // The order of the keys matters, because `toEqual` compares arrays by position. An error for
  // `bell` means that no way of notifying was chosen: in the third row, `email` alone removes it.
  // The mode 'asked' needs neither a time nor a channel.
  expect(Object.keys(checkFields(CHECK_IN_RULES, { ...checkInSettings, ...chosen }))).toEqual(
    missing,
  )
})

test('check-in hours, value changes and the confirmation after saving are formatted correctly', () => {
  expect([0, 12, 13, 23].map(hourLabel)).toEqual(['12:00 AM', '12:00 PM', '1:00 PM', '11:00 PM'])
  // Changes are rounded to three decimals, so -0.4567 becomes -0.457. That also hides
  // floating-point noise, as 0.1 + 0.2 is slightly more than 0.3. Zero gets no sign.
  expect([2.5, -0.4567, 0, 0.1 + 0.2].map(formatSignedChange)).toEqual([
    '+2.5',
    '-0.457',
    '0',
    '+0.3',
  ])
  // The extra sentence goes right after “Saved.”, and the rest of the service's message is kept.
  expect(getCheckInSavedMessage('Saved. Turn on proactive updates in My Profile.')).toBe(
    'Saved. Support settings updated. Turn on proactive updates in My Profile.',
  )
})

test('the tools that can help with a goal are grouped, and sorted by name within their group', () => {
  // The empty label and family label make the functions fall back to other fields, unless a case
  // passes a family label.
  const createToolUsage = (group: string, family: string, family_label = ''): GoalToolUsage => ({
    group,
    family,
    family_label,
    purpose: '',
    intent: `${family}.find_open`,
    label: '',
    description: '',
  })
  // 'quotes' comes before 'leads' in the input to show that the options are sorted. 'x' has no
  // family label, so its key is used as the label.
  expect(
    getToolOptionGroups([
      createToolUsage('Sales', 'quotes', 'Quotes'),
      createToolUsage('Other', 'x'),
      createToolUsage('Sales', 'leads', 'Leads'),
    ]),
  ).toEqual([
    {
      label: 'Sales',
      options: [
        { value: 'leads', label: 'Leads' },
        { value: 'quotes', label: 'Quotes' },
      ],
    },
    { label: 'Other', options: [{ value: 'x', label: 'x' }] },
  ])
  // Without a label, the words come from the part of the intent after the dot: 'leads.find_open'
  // becomes 'find open'.
  expect(getToolUsageLabel(createToolUsage('Sales', 'leads'))).toBe('find open')
})
