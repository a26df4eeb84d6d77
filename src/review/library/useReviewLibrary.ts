import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { useConfirmLeave } from '../../kit/context/index.ts'
import { useActionRunner, useLoadRecord } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { loadReview, type ReviewLibraryItem } from './reviews.ts'
import { useDocumentPreview } from './useDocumentPreview.ts'
import { useLibraryView } from './useLibraryView.ts'
import { useListPosition } from './useRestoreScrollAndFocus.ts'
import { useReviewActions } from './useReviewActions.ts'
import { useReviewAssistantContext } from './useReviewAssistantContext.ts'
import { useReviewList } from './useReviewList.ts'

export interface ReviewLibraryProps extends PanelProps {
  threadId: number | null
  /** Starts a full review in the chat. */
  onNew: () => void
  /** Starts a comparison. */
  onCompare: () => void
  onThread: (threadId: number) => void
  /** Inserts a text into the composer. */
  setPendingInput: (text: string) => void
  /**
   * Called with true when a single review or document is displayed, and with false for the list.
   * The panel needs more width for a single one.
   */
  onDetailChange: (isDetail: boolean) => void
}

export type ReviewLibrary = ReturnType<typeof useReviewLibrary>

/**
 * State of the library of saved reviews, and the user's actions in it. The library displays the
 * list, a review, or the form for saving a review from the chat. A previewed document covers them.
 */
export function useReviewLibrary(panelProps: ReviewLibraryProps) {
  const [isHelpOpen, setHelpOpen] = useState(false)
  const action = useActionRunner()
  const confirmLeave = useConfirmLeave()

  const list = useReviewList({ confirmLeave, onQueryChange: action.clearError })
  const listPosition = useListPosition()
  const view = useLibraryView({
    action,
    confirmLeave,
    list,
    listPosition,
    threadId: panelProps.threadId,
  })
  const { openedReview, closeDeletedReview } = view
  const detail = useReviewDetail(openedReview)
  const preview = useDocumentPreview({
    action,
    confirmLeave,
    list,
    listPosition,
    openedDocuments: detail.data?.files ?? [],
  })
  const actions = useReviewActions({ action, list, closeDeletedReview })

  /** The data that the refresh button reloads. */
  const displayedData = openedReview ? detail : list
  // After the user has changed the search or a filter, the request is only sent a moment later. This
  // also counts as loading. Reviews can't be opened from the list during it.
  const isRefreshing = list.isQueryPending || displayedData.refreshing

  useReviewAssistantContext({
    previewedDocument: preview.document,
    openedReview,
    query: list.query,
    hasUnsavedInput: view.threadIdToSave !== null,
    isLoading: isRefreshing,
  })
  const isDetail = openedReview !== null || preview.document !== null
  useReportDetail(panelProps.isOpen && isDetail, panelProps.onDetailChange)

  return {
    panelProps,
    isHelpOpen,
    toggleHelp: () => setHelpOpen(!isHelpOpen),

    view,
    list,
    listPosition,
    /** The details of the opened review. Full reviews load them separately. */
    detail: detail.data,
    preview,
    actions,

    isRefreshing,
    reload() {
      action.clearError()
      void displayedData.reload()
    },
    error: action.error ?? displayedData.error,
    /** Whether the error occurred while loading data, so that trying again may help. */
    canRetry: action.error === null,
  }
}

/**
 * Loads a comparison or a saved answer. Not used for full reviews: `SavedDocumentReview` loads them,
 * and has its own refresh button and error message.
 */
const useReviewDetail = (review: ReviewLibraryItem | null) =>
  useLoadRecord(
    ['document-review', review?.kind, review?.source_id],
    async (signal) => review && loadReview(review, signal),
    { enabled: review !== null && review.kind !== 'review' },
  )

/** Reports whether a single review or document is displayed. */
function useReportDetail(isDetail: boolean, onDetailChange: (isDetail: boolean) => void) {
  const reportDetail = useEffectEvent(onDetailChange)
  useLayoutEffect(() => {
    reportDetail(isDetail)
    return () => reportDetail(false)
  }, [isDetail])
}
