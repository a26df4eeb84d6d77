import type { ComponentType } from 'react'
import { DocumentComparisonReview } from './DocumentComparisonReview.tsx'
import { SavedDocumentReview } from './SavedDocumentReview.tsx'
import { SavedChatReview } from './SavedChatReview.tsx'
import type { ReviewKind, ReviewLibraryItem } from './reviews.ts'
import type { ReviewLibrary } from './useReviewLibrary.ts'

export interface ReviewViewProps {
  item: ReviewLibraryItem
  library: ReviewLibrary
}

/**
 * The view for each kind of review, which replaces the list. Use `lazyComponent` for large ones.
 * Reviews without a view are listed with their documents, but can't be opened.
 */
export const REVIEW_VIEWS: Partial<Record<ReviewKind, ComponentType<ReviewViewProps>>> = {
  review: SavedDocumentReview,
  comparison: DocumentComparisonReview,
  chat: SavedChatReview,
}
