import { lazyComponent } from '../../kit/ui/index.ts'

/**
 * Suggests values for a form. Render it next to the form, not inside it: pressing Enter in it would
 * submit the form.
 */
export const GuidedSetup = lazyComponent(
  () => import('./GuidedSetup.tsx'),
  () => null,
)
