import { lazyComponent } from '../../../kit/ui/index.ts'

/**
 * The menu that contains this list is available from the start, but the list's code is loaded after
 * the page.
 */
export const BackgroundWorkList = lazyComponent(
  () => import('./BackgroundWorkList.tsx'),
  () => null,
)
