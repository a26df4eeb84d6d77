import { lazyComponent } from '../../../kit/ui/index.ts'

/**
 * List of background tasks in the menu. Its code isn't needed at first, so it is loaded after the
 * page.
 */
export const BackgroundWorkList = lazyComponent(
  () => import('./BackgroundWorkList.tsx'),
  () => null,
)
