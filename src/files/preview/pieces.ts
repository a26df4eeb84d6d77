import { lazyPiece } from '../../kit/ui/index.ts'

const nothing = () => null

/** A page that the assistant made, to be tried. */
export const InteractivePreview = lazyPiece(
  () => import('./interactive/InteractivePreview.tsx'),
  nothing,
)

/** What is in a stored file, over whatever lists it, for as long as this is mounted. */
export const FilePreview = lazyPiece(() => import('./FilePreview.tsx'), nothing)

/** The same in a panel of another tool, which takes its place meanwhile. */
export const FilePreviewPanel = lazyPiece(() => import('./FilePreviewPanel.tsx'), nothing)

/** A picture of such a page, in the size of the box around it. */
export const StillPage = lazyPiece(() => import('./interactive/StillPage.tsx'), nothing)
