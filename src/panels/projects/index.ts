import { lazyPanel } from '../../kit/ui/lazyPanel.tsx'
import { lazyPiece } from '../../kit/ui/lazyPiece.tsx'

export { dueDate, hasLinks } from './projects.ts'

const nothing = () => null

/** Where a project's tasks, code and documents lie. */
export const ProjectLinks = lazyPiece(() => import('./ProjectLinks.tsx'), nothing)

/** The files and creatives that everybody in a project can open. */
export const ProjectResources = lazyPiece(() => import('./resources/ProjectResources.tsx'), nothing)

/** One of them that isn't a file, in a panel of its own. */
export const ProjectResourceViewer = lazyPanel(
  () => import('./resources/ProjectResourceViewer.tsx'),
)
