import { useEffectEvent, useLayoutEffect, useState } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../kit/context/index.ts'
import { useActionRunner, useRecord } from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { confirmAction, useToast } from '../../kit/ui/index.ts'
import { REVIEW_TYPE_LABELS } from './reviewLabels.ts'
import {
  deleteReview,
  getReviewKey,
  loadReview,
  saveChatReview,
  type NewChatReview,
  type ReviewDocumentLink,
  type ReviewLibraryItem,
} from './reviews.ts'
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

type PreviewedDocument = Pick<ReviewDocumentLink, 'id' | 'name' | 'mime'> & { size?: number }

export type ReviewLibrary = ReturnType<typeof useReviewLibrary>

const GUIDANCE =
  'Review-only library. Open reads an existing review. New review selects the composer review action. Compare opens the existing Routines comparison setup. Saved chat reviews are explicit snapshots, not formal reviews.'

/** Returns the state of the library of saved reviews, and the user's actions in it. */
export function useReviewLibrary(props: ReviewLibraryProps) {
  const { isOpen, threadId } = props
  const [isHelpOpen, setHelpOpen] = useState(false)
  const toast = useToast()
  const [item, setItem] = useState<ReviewLibraryItem | null>(null)
  /** The conversation from which an answer is being saved. */
  const [sourceThreadId, setSourceThreadId] = useState<number | null>(null)
  const [previewed, setPreviewed] = useState<PreviewedDocument | null>(null)
  const action = useActionRunner()
  /**
   * Calls a function that switches to another view. If this discards unsaved input, the user has to
   * confirm it first.
   */
  const confirmLeave = useConfirmLeave()

  const list = useReviewList({ confirmLeave, onQueryChange: action.clearError })
  const detail = useRecord(
    ['document-review', item?.kind, item?.source_id],
    async (signal) => item && loadReview(item, signal),
    // Don't load full reviews here, because their results are loaded separately.
    { enabled: item !== null && item.kind !== 'review' },
  )
  const activeLoad = item ? detail : list
  const isLoading = list.isQueryPending || activeLoad.refreshing

  function showLibraryView(newView: { item?: ReviewLibraryItem; sourceThreadId?: number }) {
    action.clearError()
    setItem(newView.item ?? null)
    setSourceThreadId(newView.sourceThreadId ?? null)
  }
  function openReview(review: ReviewLibraryItem) {
    confirmLeave(() => {
      list.scroll.current.key = getReviewKey(review)
      showLibraryView({ item: review })
    })
  }
  function goBackToReviewList() {
    confirmLeave(() => {
      showLibraryView({})
      void list.reload()
    })
  }

  const { query } = list
  usePanelAdapter({
    ...getReviewContextForAssistant(previewed, item),
    filters: { kind: query.kind, status: query.status, query: query.q, page: query.page },
    dirty: sourceThreadId !== null,
    loading: isLoading,
    guidance: GUIDANCE,
  })

  const isDetail = isOpen && (item !== null || previewed !== null)
  const reportDetail = useEffectEvent(props.onDetailChange)
  useLayoutEffect(() => {
    reportDetail(isDetail)
    return () => reportDetail(false)
  }, [isDetail])

  return {
    props,
    list,

    isHelpOpen,
    toggleHelp: () => setHelpOpen(!isHelpOpen),
    error: action.error ?? activeLoad.error,
    /** Whether the error occurred while loading data, so that trying again may help. */
    canRetry: action.error === null,
    isLoading,
    isBusy: action.busy,
    isBeingDeleted: (review: ReviewLibraryItem) => action.isBusy(`delete ${getReviewKey(review)}`),
    reload() {
      action.clearError()
      void activeLoad.reload()
    },

    item,
    detail: detail.data,
    open: openReview,
    backToList: goBackToReviewList,

    previewed,
    /** Shows a document that belongs to one of the loaded reviews. */
    preview: (fileId: number, from?: ReviewLibraryItem) =>
      action.run('preview', () => {
        const documents = [detail.data, ...list.page.items].flatMap((review) => review?.files ?? [])
        const previewedDocument = documents.find(({ id }) => id === fileId)
        if (!previewedDocument)
          throw new Error('This document is no longer listed. Refresh the review and try again.')
        confirmLeave(() => {
          if (from) list.scroll.current.key = getReviewKey(from)
          setPreviewed(previewedDocument)
        })
      }),
    /** Shows a document that was just created, and isn't in any list yet. */
    showNewDocument: setPreviewed,
    closePreview: () => setPreviewed(null),

    sourceThreadId,
    startSaving() {
      if (threadId) confirmLeave(() => showLibraryView({ sourceThreadId: threadId }))
    },
    async save(review: NewChatReview): Promise<ReviewLibraryItem> {
      const { id } = await saveChatReview(review)
      toast('Chat review saved.')
      void list.reload()
      return {
        kind: 'chat',
        source_id: id,
        title: review.title,
        document_name: '',
        document_mime: '',
        files: [],
        status: 'saved',
        happened_at: new Date().toISOString(),
        can_manage: true,
        pending: false,
      }
    },

    remove(review: ReviewLibraryItem) {
      if (!confirmAction(DELETE_QUESTION)) return
      const key = getReviewKey(review)
      void action.run(`delete ${key}`, review.title, async () => {
        await deleteReview(review)
        // Only close the deleted review, because the user may have opened another one in the
        // meantime.
        setItem((current) => (current && getReviewKey(current) === key ? null : current))
        list.removeReview(key)
        void list.reload()
        toast('Review record deleted. Documents retained.')
      })
    },
  }
}

/** Returns what the assistant is told about the open document or review. */
function getReviewContextForAssistant(
  previewed: PreviewedDocument | null,
  item: ReviewLibraryItem | null,
) {
  if (previewed)
    return {
      view: 'Document preview',
      selected: { file_id: previewed.id, title: previewed.name },
    }
  if (!item) return { view: 'Document Review library', selected: {} }
  const { kind, source_id, title } = item
  return { view: REVIEW_TYPE_LABELS[kind], selected: { kind, review_source_id: source_id, title } }
}

const DELETE_QUESTION =
  'Delete this review record? Its original documents, generated files and conversation will remain.'
