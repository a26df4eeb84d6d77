import { lazyPanel } from '../../kit/ui/lazyPanel.tsx'
import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'

export { dueDate, hasLinks } from './projects.ts'

const nothing = () => null

/** Links to a project's tasks, code and documents. */
export const ProjectLinks = lazyPiece(() => import('./ProjectLinks.tsx'), nothing)

/** Files and creatives that are shared with everyone in a project. */
export const ProjectResources = lazyPiece(() => import('./resources/ProjectResources.tsx'), nothing)

/** A shared brand kit or design, in its own panel. */
export const ProjectResourceViewer = lazyPanel(
  () => import('./resources/ProjectResourceViewer.tsx'),
)
