import {
  flag,
  id,
  idAsIs,
  list,
  optional,
  number,
  oneOf,
  object,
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

const readStep = object({
  id: idAsIs,
  title: text,
  completed: flag,
  /** Whether the step is linked to a daily task, which then determines if it's completed. */
  linked_task: Boolean,
})
export type GoalStep = Read<typeof readStep>

const readEntry = object({
  note: text,
  action: text,
  metric_value: optional(number),
  metric_unit: text,
  recorded_at: parseTimeToMs,
  created_at: parseTimeToMs,
})
export type GoalHistoryEntry = Read<typeof readEntry>

/**
 * Something that supports a goal: linked work such as a plan, or a tool that the assistant can use
 * for it.
 */
const readOutput = object({
  id: idAsIs,
  kind: text,
  title: text,
  relationship: text,
  status: text,
  available: flag,
  context: text,
  error_message: text,
  resource_id: optional(id),
})
export type GoalOutput = Read<typeof readOutput>

const readPlanLogEntry = object({
  id: text,
  value: text,
  title: text,
  unit: text,
  body: text,
  recorded_at: parseTimeToMs,
  mode: text,
})
export type PlanLogEntry = Read<typeof readPlanLogEntry>

/** The log, inside a plan, from which the goal takes its readings (measured values). */
const readPlanLog = object({
  plan_id: number,
  plan_title: text,
  log_title: text,
  available: flag,
  can_add: flag,
  latest: optional(readPlanLogEntry),
  entries: list(readPlanLogEntry),
  omitted_entry_details: number,
})
export type GoalProgressSource = Read<typeof readPlanLog>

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
const readStoredPoint = object({
  at: parseTimeToMs,
  value: optional(number),
  extracted: flag,
  /**
   * Where the time of the measured value comes from: "entry" if the value has no time of its own,
   * so that the time of its log entry is used.
   */
  time_source: text,
  interval_minutes: optional(number),
})
export type ProgressPoint = Read<typeof readProgressPoint>

const readSeries = object({
  name: text,
  unit: text,
  count: number,
  points: list(readProgressPoint),
  target: optional(number),
  first: object({ value: text }),
  latest: object({ value: text }),
  percent: optional(number),
  baseline: text,
  baseline_label: text,
  change: optional(number),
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
  reading_count: optional(number),
  available: withDefault(flag, true),
}
const readProgress = object(PROGRESS)
export type GoalProgress = Read<typeof readProgress>

const readTracking = oneOf('none', 'number', 'text')
export type Tracking = Read<typeof readTracking>

const readStoredGoal = object({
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
  text_current: optional(text),
  metric_unit: text,
  metric_start: optional(number),
  metric_target: optional(number),
  metric_current: optional(number),
  outcome_percent: optional(number),
  can_undo: flag,
  steps: list(readStep),
  history: list(readEntry),
  outputs: list(readOutput),
  creation_available: object({ plan: flag, daily_task: flag }),
  progress_source: optional(readPlanLog),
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
  const { progress_graphics: progress, progress_source: planLog, ...more } = goal
  return {
    ...more,
    planLog,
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

const readRecord = object({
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

const readStoredHistory = object({
  ...PROGRESS,
  source: text,
  coverage: text,
  interpretation: text,
  records: list(readRecord),
  next_offset: optional(number),
  source_hash: text,
  record_coverage: list(object({ id: text, reason: text })),
})

export function readProgressHistory(value: unknown) {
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
export type ProgressHistory = Read<typeof readProgressHistory>
export type ProgressRecord = ProgressHistory['records'][number]
