import { createElement } from 'react'
import { lazyPiece, Skeleton } from '../../../kit/ui/index.ts'

/** What both places of the workbench show. Its code comes with the first opening. */
export const WorkbenchContent = lazyPiece(
  () => import('./Workbench.tsx'),
  () => createElement(Skeleton, { label: 'Loading saved work…' }),
)
