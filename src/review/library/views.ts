import type { ComponentType } from 'react'
import { ComparisonReview } from './ComparisonReview.tsx'
import { FullReview } from './FullReview.tsx'
import { SavedChatReview } from './SavedChatReview.tsx'
import type { ReviewKind, ReviewLibraryItem } from './reviews.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

export interface ReviewViewProps {
  item: ReviewLibraryItem
  library: ReviewLibrary
}

/**
 * How a review is read, in the place of the list; large views come as a `lazyPiece`. Reviews of a
 * kind without a view are listed with their documents, and can't be opened.
 */
export const REVIEW_VIEWS: Partial<Record<ReviewKind, ComponentType<ReviewViewProps>>> = {
  review: FullReview,
  comparison: ComparisonReview,
  chat: SavedChatReview,
}
