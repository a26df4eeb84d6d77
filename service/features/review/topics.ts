import type { Entry, Topic } from '../../assistant/topics.ts'
import documentReviews, { type SavedReview } from './library.ts'

export const topics: readonly Topic[] = [
  {
    called: 'reviews',
    // Match questions about existing reviews, but not "review my …", which is a request to review
    // something.
    pattern:
      /\b(?:document|contract|saved|my|our|the|which|what) reviews?\b(?! (?:my|our|the|this)\b)/i,
    states: ['completed', 'failed', 'in progress'],
    panel: 'document_review_library',
    example: 'Which reviews have failed?',
    entries: (world) => world.use(documentReviews).all().map(toReviewEntry),
  },
]

const STATE_WORDS: Record<string, string> = {
  in_progress: 'in progress',
  awaiting_confirmation: 'in progress',
  saved: 'completed',
}

const toReviewEntry = ({
  id,
  kind,
  title,
  status,
  happened_at,
  body,
  error,
}: SavedReview): Entry => ({
  id,
  title,
  is: [STATE_WORDS[status] ?? status],
  on: happened_at,
  needs: error ?? (status === 'failed' ? 'Its document couldn’t be read.' : null),
  text: kind === 'review' && status === 'completed' ? `[[REVIEW_CARD:${id}]]` : body,
})
