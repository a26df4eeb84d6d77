import { ProgressBar } from '../../../kit/ui/index.ts'
import type { Goal } from '../records.ts'
import { countCompletedSteps } from './summary.ts'

/** Shows how many steps are completed. This is separate from the progress toward the outcome. */
export const StepsBar = ({ goal }: { goal: Goal }) => (
  <ProgressBar
    label="Step completion, separate from outcome progress"
    value={Math.round((countCompletedSteps(goal) / goal.steps.length) * 100)}
    text={`${countCompletedSteps(goal)} of ${goal.steps.length} steps`}
  />
)
