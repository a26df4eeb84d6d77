import { definePanel } from '../kit/panels/index.ts'

const id = 'document_review'

export const documentReview = definePanel({
  id,
  load: () => import('./results/DocumentReviewResults.tsx'),
  wide: true,
  leaveQuestion: 'Discard unsaved Document Review changes?',
  getSelectedIds: ({ reviewId }) => ({ review_id: reviewId }),
  props: (host, { reviewId }) => ({
    reviewId,
    setPendingInput: host.closeAndPrefill,
  }),
})
