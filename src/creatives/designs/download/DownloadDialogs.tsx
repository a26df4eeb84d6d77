import { lazyDialog } from '../../../kit/ui/index.ts'
import { useOpenDesignState, useStudio } from '../../panel/useStudio.ts'

const DownloadDialog = lazyDialog(() => import('./DownloadDialog.tsx'))
const ExportPreviewDialog = lazyDialog(() => import('./ExportPreviewDialog.tsx'))

/** The dialog with the download options, and the preview of an exported file. */
export function DownloadDialogs() {
  const { design } = useStudio()
  const { isOpen, reviewed } = useOpenDesignState(({ output }) => output)
  return (
    <>
      {isOpen && <DownloadDialog onClose={() => design.changeOutput({ isOpen: false })} />}
      {reviewed && (
        <ExportPreviewDialog
          key={reviewed.id}
          file={reviewed}
          onClose={() => design.changeOutput({ reviewed: null })}
        />
      )}
    </>
  )
}
