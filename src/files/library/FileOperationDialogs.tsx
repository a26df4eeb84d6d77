import { DeletionReviewDialog } from '../deletion/DeletionReviewDialog.tsx'
import { FilePreview } from '../preview/pieces.ts'
import type { FileOperations } from '../rows/useFileOperations.ts'

interface FileOverlaysProps {
  isOpen: boolean
  operations: FileOperations
  onDeleted: (ids: readonly number[]) => void
}

/**
 * Dialogs on top of a list of files: the preview of a file, and the confirmation before files are
 * deleted.
 */
export function FileOperationDialogs({ isOpen, operations, onDeleted }: FileOverlaysProps) {
  return (
    <>
      {isOpen && operations.deletionIds.length > 0 && (
        <DeletionReviewDialog
          ids={operations.deletionIds}
          onClose={operations.closeDeletionReview}
          onDeleted={onDeleted}
        />
      )}
      {operations.previewed && (
        <div data-file-preview-open="true">
          <FilePreview file={operations.previewed} onClose={() => operations.preview(null)} />
        </div>
      )}
    </>
  )
}
