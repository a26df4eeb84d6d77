import {
  flag,
  id,
  idAsIs,
  list,
  maybe,
  number,
  oneOf,
  record,
  text,
  withDefault,
  type Read,
  parseJsonIfText,
} from '../../lib/read.ts'
import { parseTimeFromService } from '../../lib/time.ts'

/**
 * Reads a time as milliseconds instead of a `Date`. Two equal `Date` objects count as different, so
 * an identical response would cause a re-render.
 */
const parseTimeToMs = (value: unknown): number | null =>
  parseTimeFromService(value)?.getTime() ?? null

const readStep = record({
  id: idAsIs,
  title: text,
  completed: flag,
  /** Whether the step is linked to a daily task, which then determines if it's completed. */
  linked_task: Boolean,
})
export type GoalStep = Read<typeof readStep>

const readEntry = record({
  note: text,
  action: text,
  metric_value: maybe(number),
  metric_unit: text,
  recorded_at: parseTimeToMs,
  created_at: parseTimeToMs,
})
export type GoalHistoryEntry = Read<typeof readEntry>

/**
 * Something that supports a goal: linked work such as a plan, or a tool that the assistant can use
 * for it.
 */
const readOutput = record({
  id: idAsIs,
  kind: text,
  title: text,
  relationship: text,
  status: text,
  available: flag,
  context: text,
  error_message: text,
  resource_id: maybe(id),
})
export type GoalOutput = Read<typeof readOutput>

const readLogEntry = record({
  id: text,
  value: text,
  title: text,
  unit: text,
  body: text,
  recorded_at: parseTimeToMs,
  mode: text,
})
export type LogEntry = Read<typeof readLogEntry>

/** The log, inside a plan, from which the goal takes its readings (measured values). */
const readSource = record({
  plan_id: number,
  plan_title: text,
  log_title: text,
  available: flag,
  can_add: flag,
  latest: maybe(readLogEntry),
  entries: list(readLogEntry),
  omitted_entry_details: number,
})
export type GoalProgressSource = Read<typeof readSource>

/**
 * Reads a point of a progress chart. Drops points without a time or a value, because the chart
 * can't display them.
 */
function readProgressPoint(value: unknown) {
  const point = readStoredPoint(value)
  return point.at === null || point.value === null
    ? undefined
    : { ...point, at: point.at, value: point.value }
}
const readStoredPoint = record({
  at: parseTimeToMs,
  value: maybe(number),
  extracted: flag,
  /**
   * Where the time of the measured value comes from: "entry" if the value has no time of its own,
   * so that the time of its log entry is used.
   */
  time_source: text,
  interval_minutes: maybe(number),
})
export type ProgressPoint = Read<typeof readProgressPoint>

const readSeries = record({
  name: text,
  unit: text,
  count: number,
  points: list(readProgressPoint),
  target: maybe(number),
  first: record({ value: text }),
  latest: record({ value: text }),
  percent: maybe(number),
  baseline: text,
  baseline_label: text,
  change: maybe(number),
  sampled: flag,
})
export type ProgressSeries = Read<typeof readSeries>

const PROGRESS = {
  series: list(readSeries),
  record_count: number,
  /**
   * Number of readings (measured values) of the goal. If it's null, use the `count` of the first
   * series.
   */
  reading_count: maybe(number),
  available: withDefault(flag, true),
}
const readProgress = record(PROGRESS)
export type GoalProgress = Read<typeof readProgress>

const readTracking = oneOf('none', 'number', 'text')
export type Tracking = Read<typeof readTracking>

const readStoredGoal = record({
  id,
  revision: number,
  title: text,
  outcome: text,
  status: oneOf('active', 'paused', 'completed', 'archived', 'deleted'),
  target_date: (date: unknown) => text(date).slice(0, 10),
  tracking_type: text,
  text_target: text,
  /**
   * Latest progress of a goal that is tracked with text. It can be empty. Null means that nothing
   * was recorded yet.
   */
  text_current: maybe(text),
  metric_unit: text,
  metric_start: maybe(number),
  metric_target: maybe(number),
  metric_current: maybe(number),
  outcome_percent: maybe(number),
  can_undo: flag,
  steps: list(readStep),
  history: list(readEntry),
  outputs: list(readOutput),
  creation_available: record({ plan: flag, daily_task: flag }),
  progress_source: maybe(readSource),
  progress_graphics: readProgress,
  support_mode: oneOf('asked', 'briefings', 'scheduled'),
  support_help_json: readHelpKinds,
  next_check_at: text,
  check_every_days: withDefault(number, 7),
  quiet_start: withDefault(number, 22),
  quiet_end: withDefault(number, 8),
  check_bell: flag,
  check_email: flag,
})

export function readGoal(value: unknown) {
  const goal = readStoredGoal(value)
  if (!goal) return undefined
  const { progress_graphics: progress, progress_source: source, ...more } = goal
  return {
    ...more,
    source,
    progress,
    /** Older goals have no tracking type. Those with a unit are tracked with a number. */
    tracking: readTracking(goal.tracking_type || (goal.metric_unit ? 'number' : 'none')),
    support: {
      mode: goal.support_mode,
      help: goal.support_help_json,
      next_check_at: goal.next_check_at,
      every_days: goal.check_every_days,
      quiet_start: goal.quiet_start,
      quiet_end: goal.quiet_end,
      bell: goal.check_bell,
      email: goal.check_email,
    },
  }
}
export type Goal = Read<typeof readGoal>
export type GoalSupport = Goal['support']
export type GoalStatus = Goal['status']

function readHelpKinds(stored: unknown): string[] {
  const kinds = parseJsonIfText(stored)
  // Use the default if the stored list of help types is invalid.
  return Array.isArray(kinds) ? list(text)(kinds) : ['check_in']
}

const readRecord = record({
  id: text,
  value: text,
  title: text,
  action: text,
  unit: text,
  recorded_at: parseTimeToMs,
  date_label: text,
  reversed: flag,
  note: text,
})

const readStoredHistory = record({
  ...PROGRESS,
  source: text,
  coverage: text,
  interpretation: text,
  records: list(readRecord),
  next_offset: maybe(number),
  source_hash: text,
  record_coverage: list(record({ id: text, reason: text })),
})

export function readGoalHistory(value: unknown) {
  const history = readStoredHistory(value)
  const reasons = new Map(history.record_coverage.map((it) => [it.id, it.reason]))
  return {
    ...history,
    records: history.records.map((entry) => ({
      ...entry,
      /** Explains why the history entry is or isn't displayed in the chart. */
      reason: reasons.get(entry.id) ?? '',
    })),
  }
}
export type GoalHistory = Read<typeof readGoalHistory>
export type ProgressRecord = GoalHistory['records'][number]
