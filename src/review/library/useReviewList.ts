import { useState } from 'react'
import type { useConfirmLeave } from '../../kit/context/index.ts'
import { useDebouncedValue, useLoad, useSelection } from '../../kit/data/index.ts'
import type { ListView } from '../../kit/ui/index.ts'
import {
  FIRST_QUERY,
  getReviewKey,
  loadDocumentReviews,
  NO_REVIEWS,
  type ReviewQuery,
} from './reviews.ts'

const SEARCH_DELAY_MS = 150

interface ReviewListOptions {
  confirmLeave: ReturnType<typeof useConfirmLeave>
  /** Called before the search, the filters, or the page change. */
  onQueryChange: () => void
}

export type SavedReviewList = ReturnType<typeof useReviewList>

/** The list of saved reviews, with its search and filters. */
export function useReviewList({ confirmLeave, onQueryChange }: ReviewListOptions) {
  const [query, setQuery] = useState(FIRST_QUERY)
  const [layout, setLayout] = useState<ListView>('list')
  const expandedReviews = useSelection<string>()

  const debouncedQuery = useDebouncedValue(query, SEARCH_DELAY_MS)
  /** Whether the query has changed, but the request for its results hasn't been sent yet. */
  const isQueryPending = debouncedQuery !== query
  const load = useLoad(
    ['document-reviews', debouncedQuery],
    (signal) => loadDocumentReviews(debouncedQuery, signal),
    { reloadOn: ['document_review_library'] },
  )
  // `load.data` is undefined while the results for a new query are loading.
  const { results, hasLoaded } = useLastLoadedResults(load.data)

  // Go to the last page if the list has become shorter and the current page no longer exists.
  const lastPage = load.data?.last_page
  if (lastPage !== undefined && !isQueryPending && query.page > lastPage)
    setQuery({ ...query, page: lastPage })

  return {
    query,
    /**
     * Changes the search, the filters, or the page. Returns to the first page, unless `change`
     * contains another one.
     */
    changeQuery(change: Partial<ReviewQuery>) {
      confirmLeave(() => {
        onQueryChange()
        setQuery({ ...query, page: 1, ...change })
      })
    },

    /** The results that were loaded last. They may still belong to the previous query. */
    results,
    /** Whether any results have loaded yet. */
    hasLoaded,
    /** Whether the user can only read reviews, but not start new ones. */
    isReadOnly: hasLoaded && !results.can_review && !results.can_compare,

    /** Whether the first results for the current query are still loading. */
    isLoadingResults: isQueryPending || load.loading,
    /** Like `isLoadingResults`, but also true while displayed results are being reloaded. */
    refreshing: isQueryPending || load.refreshing,
    error: load.error,
    reload: load.reload,
    /** Removes a deleted review from the list, before the list has reloaded. */
    removeReview: (key: string) =>
      load.setData((current) => ({
        ...current,
        items: current.items.filter((review) => getReviewKey(review) !== key),
      })),

    layout,
    setLayout,
    /** The reviews in the list whose documents are displayed. */
    expandedReviews,
  }
}

/**
 * Returns the results that were loaded last, also while others are loading and if that fails.
 * Otherwise, the number of reviews and the panel's buttons would change in the meantime.
 */
function useLastLoadedResults(loadedResults: typeof NO_REVIEWS | undefined) {
  const [lastResults, setLastResults] = useState(NO_REVIEWS)
  if (loadedResults && loadedResults !== lastResults) setLastResults(loadedResults)
  return { results: lastResults, hasLoaded: lastResults !== NO_REVIEWS }
}
