import { lazyPanel } from '../../kit/ui/lazyPanel.tsx'
import { lazyComponent } from '../../kit/ui/lazyComponent.tsx'

export { formatProjectDueDate, hasProjectLinks } from './projects.ts'

const renderNothing = () => null

/** Links to a project's tasks, code and documents. */
export const ProjectLinks = lazyComponent(() => import('./ProjectLinks.tsx'), renderNothing)

/** Files and creatives that are shared with everyone in a project. */
export const ProjectResources = lazyComponent(
  () => import('./resources/ProjectResources.tsx'),
  renderNothing,
)

/** Panel that shows a brand kit or design that was shared with a project. */
export const ProjectResourceViewer = lazyPanel(
  () => import('./resources/ProjectResourceViewer.tsx'),
)
