import { lazyPiece } from '../../kit/ui/index.ts'

/** Fills the form that it stands beside; never put it in there, where Enter would save the form. */
export const GuidedSetup = lazyPiece(
  () => import('./GuidedSetup.tsx'),
  () => null,
)
