import { useState } from 'react'
import type { useConfirmLeave } from '../../kit/context/index.ts'
import type { Action } from '../../kit/data/index.ts'
import type { ReviewDocumentLink, ReviewLibraryItem } from './reviews.ts'
import type { ListPosition } from './listPosition.ts'
import type { SavedReviewList } from './useReviewList.ts'

export type PreviewedDocument = Pick<ReviewDocumentLink, 'id' | 'name' | 'mime'> & { size?: number }

interface PreviewOptions {
  actionRunner: Action
  confirmLeave: ReturnType<typeof useConfirmLeave>
  list: SavedReviewList
  listPosition: ListPosition
  /** The documents of the opened review. Empty if none is open. */
  openedDocuments: readonly ReviewDocumentLink[]
}

/** The preview of a document that belongs to a review. */
export function useDocumentPreview(options: PreviewOptions) {
  const { actionRunner, confirmLeave, list, listPosition, openedDocuments } = options
  const [previewedDocument, setPreviewedDocument] = useState<PreviewedDocument | null>(null)
  return {
    /** The document that is displayed, or null. */
    document: previewedDocument,
    /**
     * Shows a document of the opened review or of one in the list. Takes an ID, because the actions
     * of a file only know that. If the document was opened from the list, pass its review as
     * `reviewToFocusOnReturn`.
     */
    open: (fileId: number, reviewToFocusOnReturn?: ReviewLibraryItem) =>
      // This isn't asynchronous, but `actionRunner` also displays the error.
      actionRunner.run('preview', () => {
        const documents = [...openedDocuments, ...list.results.items.flatMap(({ files }) => files)]
        const document = documents.find(({ id }) => id === fileId)
        if (!document)
          throw new Error('This document is no longer listed. Refresh the review and try again.')
        confirmLeave(() => {
          if (reviewToFocusOnReturn) listPosition.focusOnReturn(reviewToFocusOnReturn)
          setPreviewedDocument(document)
        })
      }),
    /** Shows a document that was just created, and isn't in any list yet. */
    openNewDocument: setPreviewedDocument,
    close: () => setPreviewedDocument(null),
  }
}
