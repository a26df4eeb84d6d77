import { lazyPart } from '../../../kit/ui/index.ts'

/** What both places of the workbench show. Its code comes with the first opening. */
export const WorkbenchContent = lazyPart(() => import('./Workbench.tsx'), {
  label: 'Loading saved work…',
})
