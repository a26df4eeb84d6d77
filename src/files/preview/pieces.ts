import { lazyDialog, lazySection, lazyComponent } from '../../kit/ui/index.ts'

/** Interactive preview, in which the user can try an HTML page that the assistant has made. */
export const InteractivePreview = lazySection(() => import('./interactive/InteractivePreview.tsx'))

/** Preview of a stored file, on top of the list that contains it. Open while it is mounted. */
export const FilePreview = lazyDialog(() => import('./FilePreview.tsx'))

/**
 * Preview of a stored file in another tool's panel. Replaces the content of that panel while it is
 * open.
 */
export const FilePreviewPanel = lazyDialog(() => import('./FilePreviewPanel.tsx'))

/**
 * Preview of a page that the assistant has made, without running its scripts. Fills its container.
 */
export const StaticPage = lazyComponent(
  () => import('./interactive/StaticPage.tsx'),
  () => null,
)
