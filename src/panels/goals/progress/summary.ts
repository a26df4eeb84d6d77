import { formatDate } from '../../../lib/time.ts'
import { formatCount, formatCountWithNoun } from '../../../lib/text.ts'
import type { Goal } from '../records.ts'
import { formatWithUnit } from '../format.ts'

/** Whether the goal has values, which are numbers or texts, tracked in Goals or in a Plan log. */
export const isValueTracked = ({ tracking, planLog }: Goal): boolean =>
  tracking !== 'none' || planLog !== null

export const countCompletedSteps = ({ steps }: Goal): number =>
  steps.filter(({ completed }) => completed).length

export function formatLatestAndTargetValues(goal: Goal): { latest: string; target: string } {
  const { tracking, metric_unit, planLog } = goal
  if (tracking === 'number')
    return {
      latest: formatWithUnit(formatCount(goal.metric_current), metric_unit),
      target: formatWithUnit(formatCount(goal.metric_target), metric_unit),
    }
  return {
    // An empty text was recorded as progress, so it isn't replaced. Null means that none was.
    latest: goal.text_current ?? (planLog?.latest?.value || 'Awaiting an update'),
    target: goal.text_target || 'Not set',
  }
}

/** Returns the text below a goal in the list, such as "2/5 steps · 1 reading · 3 entries". */
export function getGoalSummaryText(goal: Goal): string {
  const { target_date, steps, progress } = goal
  const { record_count: entries, series } = progress
  const readings = progress.reading_count ?? series[0]?.count ?? 0
  return [
    target_date && `Due ${formatDate(target_date)}`,
    steps.length > 0 && `${countCompletedSteps(goal)}/${steps.length} steps`,
    entries > 0 && readings > 0 && formatCountWithNoun(readings, 'reading'),
    entries > 0 && formatCountWithNoun(entries, 'entry', 'entries'),
  ]
    .filter(Boolean)
    .join(' · ')
}
