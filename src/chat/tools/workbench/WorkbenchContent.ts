import { lazySection } from '../../../kit/ui/index.ts'

/** The content of the workbench in both places. Its code is loaded with the first opening. */
export const WorkbenchContent = lazySection(() => import('./Workbench.tsx'), {
  label: 'Loading saved work…',
})
