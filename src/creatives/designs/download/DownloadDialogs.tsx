import { lazyDialog } from '../../../kit/ui/index.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'

const DownloadDialog = lazyDialog(() => import('./DownloadDialog.tsx'))
const ExportPreviewDialog = lazyDialog(() => import('./ExportPreviewDialog.tsx'))

/** The dialog with the download options, and the preview of an exported file. */
export function DownloadDialogs() {
  const { design } = useStudio()
  const { isOpen, reviewedFile } = useOpenDesignState(({ output }) => output)
  return (
    <>
      {isOpen && <DownloadDialog onClose={() => design.changeOutput({ isOpen: false })} />}
      {reviewedFile && (
        <ExportPreviewDialog
          key={reviewedFile.id}
          file={reviewedFile}
          onClose={() => design.changeOutput({ reviewedFile: null })}
        />
      )}
    </>
  )
}
