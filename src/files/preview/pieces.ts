import { lazyDialog, lazySection, lazyComponent } from '../../kit/ui/index.ts'

/** Lets the user try a page that the assistant has made. */
export const InteractivePreview = lazySection(() => import('./interactive/InteractivePreview.tsx'))

/** Preview of a stored file, on top of the list that contains it. Open while it is mounted. */
export const FilePreview = lazyDialog(() => import('./FilePreview.tsx'))

/** The same preview in another tool's panel, which it replaces while it is open. */
export const FilePreviewPanel = lazyDialog(() => import('./FilePreviewPanel.tsx'))

/** Static preview of such a page. Fills its container. */
export const StillPage = lazyComponent(
  () => import('./interactive/StillPage.tsx'),
  () => null,
)
