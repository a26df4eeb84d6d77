import { usePanelAdapter } from '../../kit/context/index.ts'
import { REVIEW_TYPE_LABELS } from './reviewLabels.ts'
import type { ReviewLibraryItem, ReviewQuery } from './reviews.ts'
import type { PreviewedDocument } from './usePreviewedDocument.ts'

const GUIDANCE =
  'Review-only library. Open reads an existing review. New review selects the composer review action. Compare opens the existing Routines comparison setup. Saved chat reviews are explicit snapshots, not formal reviews.'

interface ReviewAssistantContext {
  previewed: PreviewedDocument | null
  openedReview: ReviewLibraryItem | null
  query: ReviewQuery
  hasUnsavedInput: boolean
  isLoading: boolean
}

/** Tells the assistant what the library of reviews displays. */
export function useReviewAssistantContext(context: ReviewAssistantContext) {
  const { previewed, openedReview, query, hasUnsavedInput, isLoading } = context
  usePanelAdapter({
    ...getViewAndSelection(previewed, openedReview),
    filters: { kind: query.kind, status: query.status, query: query.q, page: query.page },
    dirty: hasUnsavedInput,
    loading: isLoading,
    guidance: GUIDANCE,
  })
}

function getViewAndSelection(
  previewed: PreviewedDocument | null,
  openedReview: ReviewLibraryItem | null,
) {
  if (previewed)
    return {
      view: 'Document preview',
      selected: { file_id: previewed.id, title: previewed.name },
    }
  if (!openedReview) return { view: 'Document Review library', selected: {} }
  const { kind, source_id, title } = openedReview
  return { view: REVIEW_TYPE_LABELS[kind], selected: { kind, review_source_id: source_id, title } }
}
