import { lazyComponent } from '../../kit/ui/index.ts'

/** The goals that a plan supports, displayed on the page of the plan. */
export const ConnectedGoals = lazyComponent(
  () => import('./plan/ConnectedGoals.tsx'),
  () => null,
)
