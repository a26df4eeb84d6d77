import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'

export { dueDate, hasLinks } from './projects.ts'

/** Where a project's tasks, code and documents lie. */
export const ProjectLinks = lazyPiece(
  () => import('./ProjectLinks.tsx'),
  () => null,
)
