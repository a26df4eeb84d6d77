import { useState } from 'react'
import { useLoad, usePoll } from '../../kit/data/index.ts'
import { loadRuns, type ReviewFilter } from './runs.ts'

export type ReviewList = ReturnType<typeof useReviewList>

/**
 * Loads the saved email reviews that match the selected filter and search, and keeps them up to
 * date. `openRunUuid` is the review whose report is open. It is loaded even if it isn't on the
 * current page of the list.
 */
export function useReviewList(openRunUuid: string | null) {
  const [filter, setFilter] = useState<ReviewFilter>('all')
  const [search, setSearch] = useState('')
  /**
   * Where each page of the list starts, from the first page to the current one. Needed to go back.
   */
  const [cursors, setCursors] = useState([0])
  const cursor = cursors.at(-1) ?? 0
  const load = useLoad(
    ['email reviews', filter, search, cursor, openRunUuid],
    (signal) => loadRuns({ filter, search, cursor, selected: openRunUuid }, signal),
    { keepPreviousData: true },
  )
  const page = load.data
  const runs = page?.items ?? []
  const openRun = [page?.selected, ...runs].find((run) => run && run.uuid === openRunUuid) ?? null
  const hasRunningReviews = page !== undefined && page.activeCount > 0 && !load.error
  usePoll(() => load.reload(), { everyMs: hasRunningReviews ? 1500 : 15_000 })

  const changeFilter = (newFilter: ReviewFilter) => {
    setFilter(newFilter)
    setCursors([0])
  }
  return {
    load,
    page,
    runs,
    /** The review whose report is open. Null until it has loaded. */
    openRun,
    /** Whether the open review no longer exists, although its report is still displayed. */
    isOpenRunMissing:
      openRunUuid !== null && page !== undefined && !load.isPreviousData && !openRun,
    /**
     * The running review whose progress is displayed at the top: the open one, or else the first of
     * the list.
     */
    activeRun: openRun?.can_cancel ? openRun : runs.find((run) => run.can_cancel),
    filter,
    isArchived: filter === 'archived',
    search,
    cursor,
    pageNumber: cursors.length,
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
        // The button for the next page is only enabled if there is a next cursor.
        return page && page.nextCursor !== null ? [...current, page.nextCursor] : current
      }),
  }
}
