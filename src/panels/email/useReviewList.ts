import { useState } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import { loadReviewPage, type ReviewFilter } from './reviews.ts'

export type ReviewList = ReturnType<typeof useReviewList>

/**
 * Loads the saved email reviews that match the selected filter and search, and keeps them up to
 * date. `openReviewUuid` is the review whose report is open. It is loaded even if it isn't on the
 * current page of the list.
 */
export function useReviewList(openReviewUuid: string | null) {
  const [filter, setFilter] = useState<ReviewFilter>('all')
  const [search, setSearch] = useState('')
  /**
   * Where each page of the list starts, from the first page to the current one. Needed to go back.
   */
  const [cursors, setCursors] = useState([0])
  const cursor = cursors.at(-1) ?? 0
  const load = useLoad(
    ['email reviews', filter, search, cursor, openReviewUuid],
    (signal) => loadReviewPage({ filter, search, cursor, openReviewUuid }, signal),
    { keepPreviousData: true },
  )
  const loadedPage = load.data
  const reviews = loadedPage?.items ?? []
  const nextCursor = loadedPage?.nextCursor ?? null
  const openReview =
    [loadedPage?.openReview, ...reviews].find(
      (review) => review && review.uuid === openReviewUuid,
    ) ?? null
  const hasRunningReviews = loadedPage !== undefined && loadedPage.activeCount > 0 && !load.error
  usePoll(() => load.reload(), { everyMs: hasRunningReviews ? 1500 : 15_000 })

  const changeFilter = (newFilter: ReviewFilter) => {
    setFilter(newFilter)
    setCursors([0])
  }
  return {
    load,
    loadedPage,
    reviews,
    /** The review whose report is open. Null until it has loaded. */
    openReview,
    /** Whether the open review no longer exists, although its report is still displayed. */
    isOpenReviewMissing:
      openReviewUuid !== null && loadedPage !== undefined && !load.isPreviousData && !openReview,
    /**
     * The running review whose progress is displayed at the top: the open one, or else the first of
     * the list.
     */
    runningReview: openReview?.can_cancel
      ? openReview
      : reviews.find((review) => review.can_cancel),
    filter,
    isArchived: filter === 'archived',
    search,
    cursor,
    pageNumber: cursors.length,
    hasNextPage: loadedPage?.hasMore === true && nextCursor !== null,
    changeFilter,
    changeSearch(newSearch: string) {
      setSearch(newSearch.trim())
      setCursors([0])
    },
    clearFilters() {
      setSearch('')
      changeFilter('all')
    },
    changePage: (newPageNumber: number) =>
      setCursors((current) => {
        if (newPageNumber < current.length) return current.slice(0, newPageNumber)
        // A response only contains the start of the next page, so the list can't skip pages.
        // The button for the next page is only enabled if there is a next cursor.
        return nextCursor === null ? current : [...current, nextCursor]
      }),
  }
}
