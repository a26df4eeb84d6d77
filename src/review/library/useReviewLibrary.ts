import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, useRecord } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { REVIEW_TYPE_LABELS } from './reviewLabels.ts'
import { getReviewKey, loadReview, type ReviewLibraryItem } from './reviews.ts'
import { usePreviewedDocument, type PreviewedDocument } from './usePreviewedDocument.ts'
import { useReviewActions } from './useReviewActions.ts'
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

const GUIDANCE =
  'Review-only library. Open reads an existing review. New review selects the composer review action. Compare opens the existing Routines comparison setup. Saved chat reviews are explicit snapshots, not formal reviews.'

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
  // `SavedDocumentReview` loads the results of full reviews.
  const isFullReview = openedReview?.kind === 'review'
  const detail = useRecord(
    ['document-review', openedReview?.kind, openedReview?.source_id],
    async (signal) => openedReview && loadReview(openedReview, signal),
    { enabled: openedReview !== null && !isFullReview },
  )
  const activeLoad = openedReview ? detail : list
  const isRefreshing = list.isQueryPending || activeLoad.refreshing
  const documentPreview = usePreviewedDocument({
    action,
    confirmLeave,
    list,
    openedDocuments: detail.data?.files ?? [],
  })
  const { previewed } = documentPreview

  function showLibraryView(newView: LibraryView) {
    action.clearError()
    setView(newView)
  }
  function openReview(review: ReviewLibraryItem) {
    confirmLeave(() => {
      list.focusOnReturn(review)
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

  const { query } = list
  usePanelAdapter({
    ...getReviewContextForAssistant(previewed, openedReview),
    filters: { kind: query.kind, status: query.status, query: query.q, page: query.page },
    dirty: view.name === 'saveChat',
    loading: isRefreshing,
    guidance: GUIDANCE,
  })

  const needsWidth = isOpen && (openedReview !== null || previewed !== null)
  const reportDetail = useEffectEvent(panelProps.onDetailChange)
  useLayoutEffect(() => {
    reportDetail(needsWidth)
    return () => reportDetail(false)
  }, [needsWidth])

  return {
    panelProps,
    list,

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

/** Returns what the assistant is told about the open document or review. */
function getReviewContextForAssistant(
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
