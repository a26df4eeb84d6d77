import { lazySection } from '../../../kit/ui/index.ts'

/**
 * The content of the workbench, both for its own panel and for that of a project. Its code is
 * loaded when the workbench is first opened.
 */
export const WorkbenchContent = lazySection(() => import('./Workbench.tsx'), {
  label: 'Loading saved work…',
})
