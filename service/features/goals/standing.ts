/*
 * Describes a goal's progress by the first thing available: the measured number, the current text,
 * or the completed steps out of all steps. Without any of these, it returns null.
 */
import type { World } from '../../world/world.ts'
import goals, { type StoredGoal } from './goals.ts'

/** How far a goal is: "6 of 10 customers". */
export function standingOf(world: World, goal: StoredGoal): string | null {
  const { steps, metric_current, metric_target, metric_unit, text_current } = world
    .use(goals)
    .view(goal)
  if (metric_current !== null)
    return `${metric_current}${metric_target === null ? '' : ` of ${metric_target}`} ${metric_unit}`
  if (text_current) return text_current
  const done = steps.filter(({ completed }) => completed).length
  return steps.length > 0 ? `${done} of ${steps.length} steps` : null
}
