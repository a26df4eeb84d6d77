import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { useConfirmLeave } from '../../kit/context/index.ts'
import { useActionRunner, useLoadRecord } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { useListPosition } from './listPosition.ts'
import { loadReview, type ReviewLibraryItem } from './reviews.ts'
import { useDocumentPreview } from './useDocumentPreview.ts'
import { useLibraryView } from './useLibraryView.ts'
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
  onDetailChange: (showsSingleItem: boolean) => void
}

export type ReviewLibrary = ReturnType<typeof useReviewLibrary>

/**
 * State of the library of saved reviews, and the user's actions in it. The library displays the
 * list, a review, or the form for saving a review from the chat. A previewed document covers them.
 */
export function useReviewLibrary(panelProps: ReviewLibraryProps) {
  const [isHelpOpen, setHelpOpen] = useState(false)
  const actionRunner = useActionRunner()
  const confirmLeave = useConfirmLeave()

  const list = useReviewList({ confirmLeave, onQueryChange: actionRunner.clearError })
  const listPosition = useListPosition()
  const view = useLibraryView({
    actionRunner,
    confirmLeave,
    list,
    listPosition,
    threadId: panelProps.threadId,
  })
  const { openedReview, closeReviewIfOpen } = view
  const details = useComparisonOrSavedAnswer(openedReview)
  const preview = useDocumentPreview({
    actionRunner,
    confirmLeave,
    list,
    listPosition,
    openedDocuments: details.data?.files ?? [],
  })
  const actions = useReviewActions({ actionRunner, list, closeReviewIfOpen })

  /** The data that the refresh button reloads. */
  const displayedData = openedReview ? details : list

  useReviewAssistantContext({
    previewedDocument: preview.document,
    openedReview,
    query: list.query,
    hasUnsavedInput: view.threadIdToSave !== null,
    isLoading: displayedData.refreshing,
  })
  const showsSingleItem = openedReview !== null || preview.document !== null
  useReportDetailChange(panelProps.isOpen && showsSingleItem, panelProps.onDetailChange)

  return {
    panelProps,
    isHelpOpen,
    toggleHelp: () => setHelpOpen(!isHelpOpen),

    view,
    list,
    listPosition,
    /** The details of the opened review, unless it's a full review. */
    details: details.data,
    preview,
    actions,

    isRefreshing: displayedData.refreshing,
    reload() {
      actionRunner.clearError()
      void displayedData.reload()
    },
    error: actionRunner.error ?? displayedData.error,
    /** Whether the error occurred while loading data, so that trying again may help. */
    canRetry: actionRunner.error === null,
  }
}

/** Loads a comparison or a saved answer. */
function useComparisonOrSavedAnswer(review: ReviewLibraryItem | null) {
  // `SavedDocumentReview` loads full reviews, and has its own refresh button and error message.
  const isFullReview = review?.kind === 'review'
  return useLoadRecord(
    ['document-review', review?.kind, review?.source_id],
    async (signal) => review && loadReview(review, signal),
    { enabled: review !== null && !isFullReview },
  )
}

/** Reports whether a single review or document is displayed. */
function useReportDetailChange(
  showsSingleItem: boolean,
  onDetailChange: (showsSingleItem: boolean) => void,
) {
  const reportChange = useEffectEvent(onDetailChange)
  useLayoutEffect(() => {
    reportChange(showsSingleItem)
    return () => reportChange(false)
  }, [showsSingleItem])
}
