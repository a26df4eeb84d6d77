import { lazyComponent } from '../../kit/ui/index.ts'

/** Lists the goals that a plan supports. Displayed in the opened plan. */
export const ConnectedGoals = lazyComponent(
  () => import('./plan/ConnectedGoals.tsx'),
  () => null,
)
