import { lazyPanel } from '../../../../kit/ui/index.ts'

/** Displays the content of `openSplitView`. The app decides where. */
export const SplitViewPanel = lazyPanel(() => import('./SplitViewPanel.tsx'))
