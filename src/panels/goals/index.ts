import { lazyPiece } from '../../kit/ui/index.ts'

/** The goals that a plan serves, for the plan's own page. */
export const ConnectedGoals = lazyPiece(
  () => import('./plan/ConnectedGoals.tsx'),
  () => null,
)
