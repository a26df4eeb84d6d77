import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { useConfirmLeave, usePanelAdapter } from '../../kit/context/index.ts'
import {
  useActionRunner,
  useLoad,
  useRecord,
  useSelection,
  useDebouncedValue,
} from '../../kit/data/index.ts'
import type { PanelProps } from '../../kit/panels/index.ts'
import { confirmAction, useToast, type ListView } from '../../kit/ui/index.ts'
import { REVIEW_TYPE_LABELS } from './reviewLabels.ts'
import {
  deleteReview,
  FIRST_QUERY,
  loadReview,
  loadDocumentReviews,
  NO_REVIEWS,
  saveChatReview,
  type NewChatReview,
  type ReviewDocumentLink,
  type ReviewLibraryItem,
  type ReviewQuery,
} from './reviews.ts'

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

const SEARCH_DELAY_MS = 150
const GUIDANCE =
  'Review-only library. Open reads an existing review. New review selects the composer review action. Compare opens the existing Routines comparison setup. Saved chat reviews are explicit snapshots, not formal reviews.'

export const getReviewKey = ({ kind, source_id }: ReviewLibraryItem) => `${kind}:${source_id}`

/** Returns the state of the library of saved reviews, and the user's actions in it. */
export function useReviewLibrary(props: ReviewLibraryProps) {
  const { isOpen, threadId } = props
  const [query, setQuery] = useState(FIRST_QUERY)
  const [view, changeView] = useState<ListView>('list')
  const [isHelpOpen, setHelpOpen] = useState(false)
  const toast = useToast()
  const [item, setItem] = useState<ReviewLibraryItem | null>(null)
  /** The conversation from which an answer is being saved. */
  const [sourceThreadId, setSavedThread] = useState<number | null>(null)
  const [previewed, setPreviewed] = useState<PreviewedDocument | null>(null)
  const expandedReviews = useSelection<string>()
  /** Where the user left the list: the scroll position, and the review that they opened. */
  const listScroll = useRef({ top: 0, key: '' })
  const action = useActionRunner()
  /**
   * Calls a function that switches to another view. If this discards unsaved input, the user has to
   * confirm it first.
   */
  const confirmLeave = useConfirmLeave()

  const debouncedQuery = useDebouncedValue(query, SEARCH_DELAY_MS)
  const list = useLoad(
    ['document-reviews', debouncedQuery],
    (signal) => loadDocumentReviews(debouncedQuery, signal),
    {
      reloadOn: ['document_review_library'],
    },
  )
  const [lastResponse, setLastResponse] = useState(NO_REVIEWS)
  if (list.data && list.data !== lastResponse) setLastResponse(list.data)
  const hasLoaded = lastResponse !== NO_REVIEWS
  // Go to the last page if the list has become shorter and the current page no longer exists.
  if (list.data && debouncedQuery === query && query.page > list.data.last_page)
    setQuery({ ...query, page: list.data.last_page })

  const detail = useRecord(
    ['document-review', item?.kind, item?.source_id],
    async (signal) => item && loadReview(item, signal),
    // Don't load full reviews here, because their results are loaded separately.
    { enabled: item !== null && item.kind !== 'review' },
  )
  const activeLoad = item ? detail : list
  const isLoading = debouncedQuery !== query || activeLoad.refreshing

  function showLibraryView(newView: { item?: ReviewLibraryItem; sourceThreadId?: number }) {
    action.clearError()
    setItem(newView.item ?? null)
    setSavedThread(newView.sourceThreadId ?? null)
  }
  function openReview(review: ReviewLibraryItem) {
    confirmLeave(() => {
      listScroll.current.key = getReviewKey(review)
      showLibraryView({ item: review })
    })
  }
  function goBackToReviewList() {
    confirmLeave(() => {
      showLibraryView({})
      void list.reload()
    })
  }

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
    query,
    /** Changes the search or the filters, and returns to the first page. */
    changeQuery(change: Partial<ReviewQuery>) {
      confirmLeave(() => {
        action.clearError()
        setQuery({ ...query, page: 1, ...change })
      })
    },
    /** The most recently loaded page of the list. It's kept while another page is loading. */
    page: lastResponse,
    hasLoaded,
    /** Whether the user can only read reviews, but not start new ones. */
    isReadOnly: hasLoaded && !lastResponse.can_review && !lastResponse.can_compare,
    /** Whether the results for the current query are still loading. */
    isLoadingResults: debouncedQuery !== query || list.loading,
    hasFailed: list.error !== null,
    view,
    changeView,
    listScroll,
    /** The reviews in the list whose documents are displayed. */
    expandedReviews,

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
    reloadList: () => void list.reload(),

    item,
    detail: detail.data,
    open: openReview,
    backToList: goBackToReviewList,

    previewed,
    /** Shows a document that belongs to one of the loaded reviews. */
    preview: (fileId: number, from?: ReviewLibraryItem) =>
      action.run('preview', () => {
        const documents = [detail.data, ...lastResponse.items].flatMap(
          (review) => review?.files ?? [],
        )
        const previewedDocument = documents.find(({ id }) => id === fileId)
        if (!previewedDocument)
          throw new Error('This document is no longer listed. Refresh the review and try again.')
        confirmLeave(() => {
          if (from) listScroll.current.key = getReviewKey(from)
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
        list.change((page) => ({
          ...page,
          items: page.items.filter((other) => getReviewKey(other) !== key),
        }))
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
