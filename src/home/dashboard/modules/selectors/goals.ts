/*
 * Builds the dashboard card for goals, with up to three lines that each combine a progress text
 * and a percentage. The two are worked out separately, so a goal can have a text but no
 * percentage.
 */
import type { Goal } from '../../records.ts'
import type { Selector } from '../../useDashboardSection.ts'
import { joinWithMiddleDots } from '../../labels.ts'
import type { CardData } from '../moduleData.ts'
import type { LinkTarget } from '../linkTargets.ts'

export const selectGoalsCard: Selector<CardData> = (getSection) => {
  const { items } = getSection('goals')
  const goalsPanel: LinkTarget = { panel: 'goals' }
  return {
    groups: [
      {
        lines: items.slice(0, 3).map((goal) => ({
          id: goal.id,
          title: goal.title,
          detail: describeGoalProgress(goal),
          progress: getGoalProgressPercent(goal),
          target: goalsPanel,
        })),
      },
    ],
    empty: items.length > 0 ? undefined : 'Set a goal and record your progress.',
    buttons: [{ label: 'Open Goals', target: goalsPanel }],
  }
}

const NO_UPDATE = 'Ready for your next update'

function describeGoalProgress(goal: Goal): string {
  const { current, target, unit } = goal
  if (goal.tracking_type === 'text')
    return joinWithMiddleDots(
      goal.text_current || NO_UPDATE,
      goal.text_target && `Target: ${goal.text_target}`,
    )
  // Compared with null rather than tested for truth, because 0 is a real value that must be shown.
  if (current === null) return NO_UPDATE
  // The trim removes the space that is left over if the unit is empty.
  return joinWithMiddleDots(`${current} ${unit}`.trim(), target !== null && `Target ${target}`)
}

/**
 * Returns how much of a goal has been reached, in percent. Undefined if this can't be calculated.
 */
function getGoalProgressPercent({ current, start, target }: Goal): number | undefined {
  if (current === null || start === null || target === null) return undefined
  // Also works for goals that count down: from 90 to 70, a current value of 80 gives 100 * -10 /
  // -20 = 50.
  const progressPercent = (100 * (current - start)) / (target - start)
  // If start and target are equal, the division gives NaN or an infinity, and no percentage is
  // returned. Other results are clamped, so 150 becomes 100 and -50 becomes 0.
  return Number.isFinite(progressPercent)
    ? Math.round(Math.min(100, Math.max(0, progressPercent)))
    : undefined
}
