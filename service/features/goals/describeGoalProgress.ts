import type { World } from '../../world/world.ts'
import goals, { type StoredGoal } from './goals.ts'

/** Describes the progress of a goal, for example "6 of 10 customers". */
export function describeGoalProgress(world: World, goal: StoredGoal): string | null {
  const { steps, metric_current, metric_target, metric_unit, text_current } = world
    .use(goals)
    .toResponse(goal)
  if (metric_current !== null)
    return `${metric_current}${metric_target === null ? '' : ` of ${metric_target}`} ${metric_unit}`
  if (text_current) return text_current
  const done = steps.filter(({ completed }) => completed).length
  return steps.length > 0 ? `${done} of ${steps.length} steps` : null
}

/** Returns whether a goal is overdue, or makes slower progress than its target date requires. */
export function isGoalBehindSchedule(world: World, goal: StoredGoal): boolean {
  const { target_date, history, status } = goal
  if (status !== 'active' || !target_date) return false
  const end = Date.parse(target_date)
  const begin = Date.parse(history.at(-1)?.created_at ?? '')
  const share = world.use(goals).toResponse(goal).outcome_percent
  const elapsedTimePercent = ((Date.now() - begin) / (end - begin)) * 100
  return end < Date.now() || (share !== null && elapsedTimePercent > share)
}
