import { DeletionReviewDialog } from '../deletion/DeletionReviewDialog.tsx'
import { FilePreview } from '../preview/pieces.ts'
import type { FileOperations } from '../rows/useFileOperations.ts'

interface FileOperationDialogsProps {
  /** Whether the list of files is open. A preview stays open without it, but a deletion doesn't. */
  isOpen: boolean
  operations: FileOperations
  onDeleted: (ids: readonly number[]) => void
}

/**
 * Dialogs on top of a list of files: the preview of a file, and the confirmation before files are
 * deleted.
 */
export function FileOperationDialogs({ isOpen, operations, onDeleted }: FileOperationDialogsProps) {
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
