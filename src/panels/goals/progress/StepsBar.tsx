import { ProgressBar } from '../../../kit/ui/index.ts'
import type { Goal } from '../records.ts'
import { stepsDone } from './figures.ts'

/** Shows how many steps are completed. This is separate from the progress toward the outcome. */
export const StepsBar = ({ goal }: { goal: Goal }) => (
  <ProgressBar
    label="Step completion, separate from outcome progress"
    value={Math.round((stepsDone(goal) / goal.steps.length) * 100)}
    text={`${stepsDone(goal)} of ${goal.steps.length} steps`}
  />
)
