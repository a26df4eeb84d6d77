import { lazyDialog, lazyPart, lazyPiece } from '../../kit/ui/index.ts'

/** A page that the assistant made, to be tried. */
export const InteractivePreview = lazyPart(() => import('./interactive/InteractivePreview.tsx'))

/** What is in a stored file, over whatever lists it, for as long as this is mounted. */
export const FilePreview = lazyDialog(() => import('./FilePreview.tsx'))

/** The same in a panel of another tool, which takes its place meanwhile. */
export const FilePreviewPanel = lazyDialog(() => import('./FilePreviewPanel.tsx'))

/** A picture of such a page, in the size of the box around it. */
export const StillPage = lazyPiece(
  () => import('./interactive/StillPage.tsx'),
  () => null,
)
