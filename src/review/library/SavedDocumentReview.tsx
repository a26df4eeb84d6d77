import { lazyPanel } from '../../kit/ui/index.ts'
import type { ReviewViewProps } from './views.ts'

const DocumentReviewResults = lazyPanel(() => import('../results/DocumentReviewResults.tsx'))

/** Results of a full document review, displayed in place of the list of reviews. */
export function SavedDocumentReview({ item, library }: ReviewViewProps) {
  const { isOpen, onClose, setPendingInput } = library.panelProps
  return (
    <DocumentReviewResults
      reviewId={item.source_id}
      isOpen={isOpen}
      onClose={onClose}
      setPendingInput={setPendingInput}
      backLabel="All reviews"
      onBack={library.view.goBackToReviewList}
    />
  )
}
