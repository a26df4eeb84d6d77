/*
 * Holds the sample goals in a short notation and expands their readings into full history records.
 * Readings are written oldest first, as offsets in days, so `createGoalHistory` hands out ids in
 * that order and then reverses the list to put the newest first. A reading with an empty value
 * becomes a note whose `value` is null, and one without a note gets a standard sentence. Target
 * dates are worked out once, when the module loads, while the times of the records are worked out
 * on each call.
 */
import { dateFromNow, dateTimeFromNow } from '../../company/dates.ts'
import type { StoredGoal } from './goals.ts'
import type { GoalRecord } from './progress.ts'

/**
 * `history` and `steps` are left out of the stored shape because samples write them as the compact
 * `readings` and `steps` tuples below. The remaining stored fields are optional, so a sample names
 * only what matters to it.
 */
type Sample = Partial<Omit<StoredGoal, 'history' | 'steps'>> & {
  /**
   * The one required field, since `Partial` makes the inherited ones optional.
   */
  title: string
  /** Measured values of the sample goal: days from today, the value, and an optional note. */
  readings?: [days: number, value: string, note?: string][]
  /**
   * The flag is written only for completed steps; open steps give just their title.
   */
  steps?: [title: string, completed?: boolean][]
  /** The log, inside a plan, from which the sample goal takes its measured values. */
  log?: { plan: string; title: string }
  isDeleted?: boolean
}

/**
 * The offset counts from today, so finished goals pass a negative number: -200 asks for a target
 * date 200 days back. Both steps are marked as completed to agree with the status.
 */
const createFinishedGoal = (title: string, targetDaysFromToday: number): Sample => ({
  title,
  status: 'completed',
  target_date: dateFromNow(targetDaysFromToday),
  steps: [
    ['Agree on it', true],
    ['Do it', true],
  ],
})

/** The sample goals. The newest one is last. */
export const GOALS: Sample[] = [
  createFinishedGoal('Letter both vans', -200),
  createFinishedGoal('Move the office files online', -170),
  createFinishedGoal('Insurance for the new trailer', -150),
  createFinishedGoal('First aid course for everyone', -130),
  createFinishedGoal('A price list that fits on one page', -90),
  createFinishedGoal('Ten reviews from customers', -60),
  createFinishedGoal('Second ladder rack', -30),
  { title: 'Learn to fly the drone', status: 'archived', steps: [['Buy spare propellers']] },
  {
    title: 'Sell the old compressor',
    isDeleted: true,
    readings: [[-20, '', 'No one has asked for it yet.']],
  },
  {
    title: 'Save $20,000 for a second van',
    status: 'paused',
    tracking_type: 'number',
    metric_unit: 'USD',
    metric_start: 0,
    metric_target: 20_000,
    readings: [
      [-90, '2500'],
      [-60, '4100'],
      [-30, '6800', 'The Milton job was paid.'],
    ],
  },
  {
    title: 'Keep my blood pressure down',
    tracking_type: 'text',
    text_target: '125/80',
    readings: [
      [-28, '148/95'],
      [-21, '142/92'],
      [-14, '139/90', 'Walked to work all week.'],
      [-7, '135/88'],
      [-1, '133/86'],
    ],
  },
  {
    title: 'Train two people to lead a crew',
    outcome: 'Tom and Priya can each run a roofing job on their own.',
    target_date: dateFromNow(75),
    steps: [
      ['Pick a small roof for each', true],
      ['Let them write the quote'],
      ['Let them run a full day alone'],
    ],
  },
  {
    title: 'Twenty hours of harness training',
    outcome: 'Our insurer needs this done before January.',
    tracking_type: 'number',
    metric_unit: 'hours',
    metric_start: 0,
    metric_target: 20,
    target_date: dateFromNow(8),
    log: { plan: 'Storm season', title: 'Hours of training' },
  },
  {
    title: 'Win 10 new customers by June',
    outcome: 'We’ll depend less on the two big property managers.',
    tracking_type: 'number',
    metric_unit: 'customers',
    metric_start: 0,
    metric_target: 10,
    target_date: dateFromNow(160),
    readings: [
      [-95, '1', 'Dunmore Parish, through the newsletter.'],
      [-70, '2'],
      [-52, '3', 'Priya met the third at the market.'],
      [-31, '5'],
      [-12, '6', 'A neighbor of Dana’s.'],
    ],
    steps: [['Ask five customers to recommend us', true], ['Follow up on open quotes']],
  },
]

/** Creates the history of a sample goal, newest first. */
export const createGoalHistory = (
  { readings = [], metric_unit = '' }: Sample,
  createId: () => number,
): GoalRecord[] =>
  readings
    .map(([days, value, note = 'Progress reported by you.']) => ({
      id: createId(),
      action: value ? 'progress' : 'note',
      title: '',
      note,
      value: value || null,
      unit: metric_unit,
      mode: 'measurement' as const,
      recorded_at: dateTimeFromNow(days, '17:30'),
      created_at: dateTimeFromNow(days, '17:30'),
    }))
    .toReversed()
