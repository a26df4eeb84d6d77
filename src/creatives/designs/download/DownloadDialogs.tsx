import { lazyPiece } from '../../../kit/ui/index.ts'
import { useDesign } from '../../panel/useStudio.ts'

const nothing = () => null

const DownloadDialog = lazyPiece(() => import('./DownloadDialog.tsx'), nothing)
const ExportPreviewDialog = lazyPiece(() => import('./ExportPreviewDialog.tsx'), nothing)

/** The ways to download, and the last file as it prints. */
export function DownloadDialogs() {
  const { isOpen, reviewed } = useDesign(({ output }) => output)
  return (
    <>
      {isOpen && <DownloadDialog />}
      {reviewed && <ExportPreviewDialog key={reviewed.id} file={reviewed} />}
    </>
  )
}
