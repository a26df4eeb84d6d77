import { lazyPiece } from '../../kit/ui/index.ts'

/**
 * Suggests values for the form next to it. Never render it inside that form, because pressing Enter
 * would submit the form.
 */
export const GuidedSetup = lazyPiece(
  () => import('./GuidedSetup.tsx'),
  () => null,
)
