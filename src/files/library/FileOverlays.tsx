import { DeletionReviewDialog } from '../deletion/DeletionReviewDialog.tsx'
import { FilePreview } from '../preview/pieces.ts'
import type { FileDesk } from '../rows/useFileDesk.ts'

interface FileOverlaysProps {
  isOpen: boolean
  desk: FileDesk
  onDeleted: (ids: readonly number[]) => void
}

/** What lies over the files: the preview of one, the review of a deletion. */
export function FileOverlays({ isOpen, desk, onDeleted }: FileOverlaysProps) {
  return (
    <>
      {isOpen && desk.deletionIds.length > 0 && (
        <DeletionReviewDialog
          ids={desk.deletionIds}
          onClose={() => desk.reviewDeletion([])}
          onDeleted={onDeleted}
        />
      )}
      {desk.previewed && (
        <div data-file-preview-open="true">
          <FilePreview file={desk.previewed} onClose={() => desk.preview(null)} />
        </div>
      )}
    </>
  )
}
