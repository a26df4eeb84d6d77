import { lazyComponent } from '../../kit/ui/index.ts'

/**
 * Suggests values for the form next to it. Never render it inside that form, because pressing Enter
 * would submit the form.
 */
export const GuidedSetup = lazyComponent(
  () => import('./GuidedSetup.tsx'),
  () => null,
)
