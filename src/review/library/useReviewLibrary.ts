import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { useConfirmLeave } from '../../kit/context/index.ts'
import { useActionRunner, useRecord } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { getReviewKey, loadReview, type ReviewLibraryItem } from './reviews.ts'
import { usePreviewedDocument } from './usePreviewedDocument.ts'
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

/** What the library displays. A previewed document covers it. */
type LibraryView =
  | { name: 'list' }
  | { name: 'review'; review: ReviewLibraryItem }
  /** The form for saving an answer from a conversation as a review. */
  | { name: 'saveChat'; threadId: number }

const LIST_VIEW: LibraryView = { name: 'list' }

export type ReviewLibrary = ReturnType<typeof useReviewLibrary>

/** Returns the state of the library of saved reviews, and the user's actions in it. */
export function useReviewLibrary(panelProps: ReviewLibraryProps) {
  const { isOpen, threadId } = panelProps
  const [isHelpOpen, setHelpOpen] = useState(false)
  const [view, setView] = useState(LIST_VIEW)
  const openedReview = view.name === 'review' ? view.review : null
  const action = useActionRunner()
  /**
   * Calls a function that switches to another view. If this discards unsaved input, the user has to
   * confirm it first.
   */
  const confirmLeave = useConfirmLeave()

  const list = useReviewList({ confirmLeave, onQueryChange: action.clearError })
  const listPosition = useListPosition()
  const detail = useReviewDetail(openedReview)
  /** What the refresh button and the error message refer to. */
  const activeLoad = openedReview ? detail : list
  // After the user has changed the search or a filter, the request is only sent a moment later. This
  // also counts as loading. Reviews can't be opened from the list during it.
  const isRefreshing = list.isQueryPending || activeLoad.refreshing
  const documentPreview = usePreviewedDocument({
    action,
    confirmLeave,
    list,
    listPosition,
    openedDocuments: detail.data?.files ?? [],
  })
  const { previewed } = documentPreview

  function showLibraryView(newView: LibraryView) {
    action.clearError()
    setView(newView)
  }
  function openReview(review: ReviewLibraryItem) {
    confirmLeave(() => {
      listPosition.focusOnReturn(review)
      showLibraryView({ name: 'review', review })
    })
  }
  function goBackToReviewList() {
    confirmLeave(() => {
      showLibraryView(LIST_VIEW)
      void list.reload()
    })
  }

  const { save, remove } = useReviewActions({
    action,
    list,
    closeDeletedReview: (key) =>
      setView((current) =>
        current.name === 'review' && getReviewKey(current.review) === key ? LIST_VIEW : current,
      ),
  })

  useReviewAssistantContext({
    previewed,
    openedReview,
    query: list.query,
    hasUnsavedInput: view.name === 'saveChat',
    isLoading: isRefreshing,
  })
  const isDetail = openedReview !== null || previewed !== null
  useReportDetail(isOpen && isDetail, panelProps.onDetailChange)

  return {
    panelProps,
    list,
    listPosition,

    isHelpOpen,
    toggleHelp: () => setHelpOpen(!isHelpOpen),
    error: action.error ?? activeLoad.error,
    /** Whether the error occurred while loading data, so that trying again may help. */
    canRetry: action.error === null,
    /** Whether the opened review, or else the list, is loading or reloading. */
    isRefreshing,
    isBusy: action.busy,
    isBeingDeleted: (review: ReviewLibraryItem) => action.isBusy(`delete ${getReviewKey(review)}`),
    reload() {
      action.clearError()
      void activeLoad.reload()
    },

    openedReview,
    /** The details of the opened review. Full reviews load them separately. */
    detail: detail.data,
    open: openReview,
    backToList: goBackToReviewList,

    // The previewed document, and the functions that open and close it.
    ...documentPreview,

    /** Id of the conversation from which the user is saving an answer as a review. */
    threadIdToSave: view.name === 'saveChat' ? view.threadId : null,
    startSaving() {
      if (threadId) confirmLeave(() => showLibraryView({ name: 'saveChat', threadId }))
    },
    save,
    remove,
  }
}

/**
 * Loads a comparison or a saved answer. Not used for full reviews: `SavedDocumentReview` loads them,
 * and has its own refresh button and error message.
 */
const useReviewDetail = (review: ReviewLibraryItem | null) =>
  useRecord(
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
