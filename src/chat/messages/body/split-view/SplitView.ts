import { lazyPanel } from '../../../../kit/ui/index.ts'

/** Displays the code or web page that was opened with `openSplitView`. The app decides where. */
export const SplitViewPanel = lazyPanel(() => import('./SplitViewPanel.tsx'))
