import { lazyPiece } from '../../../../kit/ui/index.ts'

/** What `openSplitView` shows; the app gives it its place. */
export const SplitViewPanel = lazyPiece(
  () => import('./SplitViewPanel.tsx'),
  () => null,
)
