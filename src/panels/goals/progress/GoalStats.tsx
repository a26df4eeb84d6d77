/*
 * Summarizes an opened goal in cards, a progress bar and a line of facts. The way the goal is
 * tracked decides what appears: numbers get a starting value and possibly a bar, texts only their
 * latest entry and target, and goals without a value a bar for their steps.
 */
import { formatCount } from '../../../lib/text.ts'
import { formatDate } from '../../../lib/time.ts'
import { HintText, ProgressBar, StatisticCard, StatisticCards } from '../../../kit/ui/index.ts'
import type { Goal } from '../records.ts'
import { formatWithUnit } from '../format.ts'
import { formatLatestAndTargetValues, isValueTracked, countCompletedSteps } from './summary.ts'
import { StepsBar } from './StepsBar.tsx'

/** Shows the latest value, the target and the progress of the opened goal. */
export function GoalStats({ goal }: { goal: Goal }) {
  const { tracking, steps, target_date, outcome_percent: percent, metric_unit: unit } = goal
  const isNumber = tracking === 'number'
  const { latest, target } = formatLatestAndTargetValues(goal)
  // One series with readings is enough to leave out the bar below, since `ProgressChart` shows
  // progress for each charted series that has a percentage.
  const isCharted = goal.progress.series.some(({ count }) => count > 0)
  // Without a target date or steps, these entries are falsy and get filtered out. If both are
  // missing, the line isn't rendered.
  const facts = [
    target_date && `Target date: ${formatDate(target_date)}`,
    steps.length > 0 && `${countCompletedSteps(goal)} of ${steps.length} steps complete`,
  ].filter(Boolean)
  // The bar is limited to 0–100, but the text isn't: at 130 percent the bar is full and the text
  // says “130% toward your target”.
  return (
    <>
      {isValueTracked(goal) && (
        <StatisticCards isCompact className="qv-goal-stat-grid">
          {isNumber && (
            <StatisticCard
              label="Starting value"
              value={formatWithUnit(formatCount(goal.metric_start), unit)}
            />
          )}
          <StatisticCard
            label={isNumber ? 'Current value' : 'Latest entry'}
            // If the last recorded text is empty, show the latest value of the Plan log instead.
            value={latest || goal.planLog?.latest?.value || 'Awaiting an update'}
          />
          <StatisticCard label={isNumber ? 'Target' : 'Written target'} value={target} />
        </StatisticCards>
      )}
      {isNumber && !isCharted && percent !== null && (
        <div className="qv-goal-share">
          <ProgressBar label="Measured goal progress" value={Math.max(0, Math.min(100, percent))} />
          <small>
            {percent}% toward your target ·{' '}
            {goal.planLog ? 'From your Plan log' : 'Reported by you'}
          </small>
        </div>
      )}
      {tracking === 'none' && steps.length > 0 && <StepsBar goal={goal} />}
      {facts.length > 0 && <HintText>{facts.join(' · ')}</HintText>}
    </>
  )
}
