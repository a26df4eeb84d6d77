import { lazyPanel } from '../../../../kit/ui/index.ts'

/** What `openSplitView` shows; the app gives it its place. */
export const SplitViewPanel = lazyPanel(() => import('./SplitViewPanel.tsx'))
