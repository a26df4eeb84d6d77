import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { mergeBusinessPages, assignUniqueBusinessKeys } from '../businesses.ts'
import type * as requests from '../requests.ts'
import type { Mode, SearchPage } from '../requests.ts'
import {
  changeSearchTabState,
  getCurrentSearchTab,
  getSearchMode,
  getSearchTabName,
  type MarketStore,
} from '../state.ts'
import { buildDirectorySearchQuery, describeDirectoryFilters } from './directory.ts'
import { saveSelectedBusinesses, type SaveRequests } from './saveSelectedBusinesses.ts'
import {
  EMPTY_SEARCH_TAB,
  type SearchResults,
  type SearchTab,
  type SearchTabName,
} from './searchTab.ts'

export type SearchRequests = SaveRequests &
  Pick<typeof requests, 'searchPlaces' | 'searchBusinessDirectory'>

interface Search {
  /** Text or filters. If they are the same, it's the same search. */
  criteria: unknown
  loadFirstPage: (mode: Mode) => Promise<SearchPage>
  /** New text for the search field. */
  newQuery?: string
  /** Stored together with the results. */
  resultInfo: Pick<SearchResults, 'isFromDirectory' | 'label' | 'filters'>
}

/**
 * Creates the actions of the tabs "Find Leads" and "Competitors": searching, and selecting and
 * saving results.
 */
export function createMarketSearchActions(
  store: MarketStore,
  api: SearchRequests,
  waitForCompanyId: () => Promise<number | null>,
) {
  const getState = store.getState
  /** Used to ignore the response to a search if the user has started something else since. */
  const latestRequests: Record<SearchTabName, ReturnType<typeof createLatestRequestTracker>> = {
    'find-leads': createLatestRequestTracker(),
    competitors: createLatestRequestTracker(),
  }
  /** Key of the running search in each tab. It prevents the same search from being sent twice. */
  const pendingSearches: Partial<Record<SearchTabName, string>> = {}
  const updateSearchTab = (tabName: SearchTabName, changes: Partial<SearchTab>) =>
    changeSearchTabState(store, tabName, changes)
  /**
   * Selects the businesses with these keys. Also clears the error, because it may have been about
   * the number of selected businesses.
   */
  const setSelectedBusinessKeys = (keys: Iterable<string>) =>
    updateSearchTab(getSearchTabName(getState()), { selectedKeys: new Set(keys), error: null })

  /** Replaces the content of the tab with the results of a new search. */
  async function runSearch({ criteria, loadFirstPage, newQuery, resultInfo }: Search) {
    const { companyId, isCompanyChosen, searchTabs } = getState()
    const tabName = getSearchTabName(getState())
    // Searches are charged, so pressing Enter twice must not send the same one again. The key only
    // contains the company if the user has chosen it, because the app may preselect one during the
    // search.
    const searchKey = JSON.stringify([criteria, isCompanyChosen && companyId])
    if (searchTabs[tabName].searching && pendingSearches[tabName] === searchKey) return
    pendingSearches[tabName] = searchKey
    await requestResults(tabName, loadFirstPage, ({ results, total, has_more }) => {
      // The user may have changed these during the search.
      const { query, sort } = getState().searchTabs[tabName]
      return {
        ...EMPTY_SEARCH_TAB,
        query: newQuery ?? query,
        sort,
        selectedKeys: new Set(assignUniqueBusinessKeys(results).map(({ key }) => key)),
        searchResults: {
          ...resultInfo,
          searchId: Date.now(),
          results,
          page: 1,
          // Only the company directory returns further pages.
          hasMore: resultInfo.isFromDirectory && has_more,
          total,
        },
      }
    })
  }

  /**
   * Requests search results, and changes the tab with what `getChanges` returns for them. If the user
   * has started something else in the tab since, the response is ignored.
   */
  async function requestResults(
    tabName: SearchTabName,
    loadPage: (mode: Mode) => Promise<SearchPage>,
    getChanges: (page: SearchPage) => Partial<SearchTab>,
  ) {
    const isCurrent = latestRequests[tabName].start()
    updateSearchTab(tabName, { searching: true, error: null })
    try {
      const page = await loadPage(getSearchMode(tabName))
      if (isCurrent()) updateSearchTab(tabName, { ...getChanges(page), searching: false })
    } catch (failure) {
      if (isCurrent())
        updateSearchTab(tabName, { searching: false, error: getErrorMessage(failure) })
    }
  }

  return {
    /** Makes the tab ignore the response to its running search. */
    cancelSearch: (tabName: SearchTabName) => latestRequests[tabName].invalidate(),

    /**
     * Searches for businesses by name, category and place. `newQuery` replaces the text in the
     * search field. If it's omitted, searches for the current text.
     */
    async search(newQuery?: string) {
      const { companyId } = getState()
      const text = (newQuery ?? getCurrentSearchTab(getState()).query).trim()
      if (!text) return
      await runSearch({
        criteria: text,
        resultInfo: { isFromDirectory: false, label: text, filters: {} },
        loadFirstPage: (mode) => api.searchPlaces(text, mode, companyId),
        ...(newQuery !== undefined && { newQuery: text }),
      })
    },

    /** Searches the company directory with the filters that the user has entered. */
    async searchDirectory() {
      const { directory } = getState()
      const filters = buildDirectorySearchQuery(directory)
      if (Object.keys(filters).length === 0)
        return updateSearchTab(getSearchTabName(getState()), {
          error: 'Enter a company name or choose at least one filter.',
        })
      await runSearch({
        criteria: filters,
        resultInfo: { isFromDirectory: true, label: describeDirectoryFilters(directory), filters },
        loadFirstPage: (mode) => api.searchBusinessDirectory(filters, mode, 1),
      })
    },

    /** Loads more results of a search in the company directory. */
    async loadNextPage() {
      const tabName = getSearchTabName(getState())
      const { searchResults, searching, saving } = getState().searchTabs[tabName]
      if (!searchResults || searching || saving) return
      const page = searchResults.page + 1
      await requestResults(
        tabName,
        (mode) => api.searchBusinessDirectory(searchResults.filters, mode, page),
        ({ results, has_more }) => ({
          searchResults: {
            ...searchResults,
            results: mergeBusinessPages(searchResults.results, results),
            page,
            hasMore: has_more,
          },
        }),
      )
    },

    saveSelected: () => saveSelectedBusinesses(store, { api, latestRequests, waitForCompanyId }),

    /** Clears the search field and the search results, or closes the opened list. */
    clearSearch() {
      const tabName = getSearchTabName(getState())
      latestRequests[tabName].invalidate()
      updateSearchTab(tabName, EMPTY_SEARCH_TAB)
    },

    toggleSelected(key: string) {
      const next = new Set(getCurrentSearchTab(getState()).selectedKeys)
      if (!next.delete(key)) next.add(key)
      setSelectedBusinessKeys(next)
    },
    setSelectedKeys: setSelectedBusinessKeys,
    toggleExpanded(key: string) {
      const tabName = getSearchTabName(getState())
      updateSearchTab(tabName, {
        expandedKey: getState().searchTabs[tabName].expandedKey === key ? null : key,
      })
    },
  }
}
