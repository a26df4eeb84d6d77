import { useState } from 'react'
import type { useConfirmLeave } from '../../kit/context/index.ts'
import type { Action } from '../../kit/data/index.ts'
import type { ReviewDocumentLink, ReviewLibraryItem } from './reviews.ts'
import type { ListPosition } from './useRestoreScrollAndFocus.ts'
import type { SavedReviewList } from './useReviewList.ts'

export type PreviewedDocument = Pick<ReviewDocumentLink, 'id' | 'name' | 'mime'> & { size?: number }

interface PreviewOptions {
  action: Action
  confirmLeave: ReturnType<typeof useConfirmLeave>
  list: SavedReviewList
  listPosition: ListPosition
  /** The documents of the opened review. Empty if none is open. */
  openedDocuments: readonly ReviewDocumentLink[]
}

/** The document that the user is previewing in the library, if any. */
export function usePreviewedDocument(options: PreviewOptions) {
  const { action, confirmLeave, list, listPosition, openedDocuments } = options
  const [previewed, setPreviewed] = useState<PreviewedDocument | null>(null)
  return {
    previewed,
    /**
     * Shows a document that belongs to one of the loaded reviews. If it was opened from the list,
     * `reviewInList` is its review.
     */
    preview: (fileId: number, reviewInList?: ReviewLibraryItem) =>
      // This isn't asynchronous, but `action` also displays the error.
      action.run('preview', () => {
        const documents = [...openedDocuments, ...list.results.items.flatMap(({ files }) => files)]
        const previewedDocument = documents.find(({ id }) => id === fileId)
        if (!previewedDocument)
          throw new Error('This document is no longer listed. Refresh the review and try again.')
        confirmLeave(() => {
          if (reviewInList) listPosition.focusOnReturn(reviewInList)
          setPreviewed(previewedDocument)
        })
      }),
    /** Shows a document that was just created, and isn't in any list yet. */
    showNewDocument: setPreviewed,
    closePreview: () => setPreviewed(null),
  }
}
