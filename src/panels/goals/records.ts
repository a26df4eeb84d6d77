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
  parseJsonIfText,
  withDefault,
  type Read,
} from '../../lib/read.ts'
import { parseTimeToMs, readProgress } from './progress/records.ts'

const readGoalStep = object({
  id: idAsIs,
  title: text,
  completed: flag,
  /** Whether the step is linked to a daily task, which then determines if it's completed. */
  linked_task: Boolean,
})
export type GoalStep = Read<typeof readGoalStep>

/** An update of the goal, such as a note or a changed status. */
const readGoalHistoryEntry = object({
  note: text,
  action: text,
  metric_value: optional(number),
  metric_unit: text,
  recorded_at: parseTimeToMs,
  created_at: parseTimeToMs,
})
export type GoalHistoryEntry = Read<typeof readGoalHistoryEntry>

/**
 * Something that supports a goal, which the service calls its output: linked work such as a plan, or
 * a tool that the assistant can use for it.
 */
const readGoalOutput = object({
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
export type GoalOutput = Read<typeof readGoalOutput>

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

/** The log, inside a plan, from which a goal gets its readings (measured values). */
const readGoalProgressSource = object({
  plan_id: number,
  plan_title: text,
  log_title: text,
  available: flag,
  can_add: flag,
  latest: optional(readPlanLogEntry),
  entries: list(readPlanLogEntry),
  omitted_entry_details: number,
})
export type GoalProgressSource = Read<typeof readGoalProgressSource>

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
  steps: list(readGoalStep),
  history: list(readGoalHistoryEntry),
  outputs: list(readGoalOutput),
  creation_available: object({ plan: flag, daily_task: flag }),
  progress_source: optional(readGoalProgressSource),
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
  const {
    progress_graphics: progress,
    progress_source: planLog,
    support_mode: mode,
    support_help_json: help,
    next_check_at,
    check_every_days: every_days,
    quiet_start,
    quiet_end,
    check_bell: bell,
    check_email: email,
    ...more
  } = goal
  return {
    ...more,
    planLog,
    progress,
    /** Older goals have no tracking type. Those with a unit are tracked with a number. */
    tracking: readTracking(goal.tracking_type || (goal.metric_unit ? 'number' : 'none')),
    checkInSettings: {
      mode,
      help,
      next_check_at,
      every_days,
      quiet_start,
      quiet_end,
      bell,
      email,
    },
  }
}
export type Goal = Read<typeof readGoal>
export type CheckInSettings = Goal['checkInSettings']
export type GoalStatus = Goal['status']

function readHelpKinds(stored: unknown): string[] {
  const kinds = parseJsonIfText(stored)
  // Use the default if the stored list of help types is invalid.
  return Array.isArray(kinds) ? list(text)(kinds) : ['check_in']
}
