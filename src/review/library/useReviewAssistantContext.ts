import { usePanelAdapter } from '../../kit/context/index.ts'
import { REVIEW_TYPE_LABELS } from './reviewLabels.ts'
import type { ReviewLibraryItem, ReviewQuery } from './reviews.ts'
import type { PreviewedDocument } from './useDocumentPreview.ts'

const GUIDANCE =
  'Review-only library. Open reads an existing review. New review selects the composer review action. Compare opens the existing Routines comparison setup. Saved chat reviews are explicit snapshots, not formal reviews.'

interface ReviewAssistantContext {
  previewedDocument: PreviewedDocument | null
  openedReview: ReviewLibraryItem | null
  query: ReviewQuery
  hasUnsavedInput: boolean
  isLoading: boolean
}

/** Tells the assistant what the library of reviews displays. */
export function useReviewAssistantContext(context: ReviewAssistantContext) {
  const { previewedDocument, openedReview, query, hasUnsavedInput, isLoading } = context
  usePanelAdapter({
    ...getViewAndSelection(previewedDocument, openedReview),
    filters: { kind: query.kind, status: query.status, query: query.q, page: query.page },
    dirty: hasUnsavedInput,
    loading: isLoading,
    guidance: GUIDANCE,
  })
}

function getViewAndSelection(
  previewedDocument: PreviewedDocument | null,
  openedReview: ReviewLibraryItem | null,
) {
  if (previewedDocument)
    return {
      view: 'Document preview',
      selected: { file_id: previewedDocument.id, title: previewedDocument.name },
    }
  if (!openedReview) return { view: 'Document Review library', selected: {} }
  const { kind, source_id, title } = openedReview
  return { view: REVIEW_TYPE_LABELS[kind], selected: { kind, review_source_id: source_id, title } }
}
