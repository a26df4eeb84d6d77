import { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { mergeBusinessPages, assignUniqueBusinessKeys } from '../businesses.ts'
import type * as requests from '../requests.ts'
import {
  changeSearchTabState,
  getCurrentSearchTab,
  getSearchMode,
  getSearchTabName,
  showNotice,
  type MarketStore,
} from '../state.ts'
import { buildDirectorySearchQuery, describeDirectoryFilters } from './directory.ts'
import { EMPTY_SEARCH_TAB, type SearchTab, type SearchTabName } from './searchTab.ts'

export type SearchRequests = Pick<
  typeof requests,
  'searchPlaces' | 'searchBusinessDirectory' | 'saveBusinessSearchResults'
>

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
  const latestRequests: Record<SearchTabName, ReturnType<typeof createLatestRequestTracker>> = {
    'find-leads': createLatestRequestTracker(),
    competitors: createLatestRequestTracker(),
  }
  /** Key of the running search in each tab. It prevents the same search from being sent twice. */
  const pendingSearches: Partial<Record<SearchTabName, string>> = {}
  const updateSearchTab = (name: SearchTabName, changes: Partial<SearchTab>) =>
    changeSearchTabState(store, name, changes)
  /**
   * Selects the businesses with these keys. Also clears the error, because it may have been about
   * the number of selected businesses.
   */
  const setSelectedBusinessKeys = (keys: Iterable<string>) =>
    updateSearchTab(getSearchTabName(getState()), { selectedKeys: new Set(keys), error: null })

  return {
    /** Makes the tab ignore the response to its running search. */
    cancelSearch: (name: SearchTabName) => latestRequests[name].invalidate(),

    /** Searches for `searchText`, or for the text in the search field if it is omitted. */
    async search(searchText?: string) {
      const state = getState()
      const name = getSearchTabName(state)
      const { companyId, isCompanyChosen, directory, searchType } = state
      const isDirectory = searchType === 'b2b'
      const filters = buildDirectorySearchQuery(directory)
      const trimmedQuery = (searchText ?? state.searchTabs[name].query).trim()
      if (isDirectory && Object.keys(filters).length === 0)
        return updateSearchTab(name, {
          error: 'Enter a company name or choose at least one filter.',
        })
      if (!isDirectory && !trimmedQuery) return
      // Searches are charged, so pressing Enter twice must not send the same one again. The key
      // only contains the company if the user has chosen it, because the app may preselect one
      // during the search.
      const searchKey = JSON.stringify([
        isDirectory ? filters : trimmedQuery,
        isCompanyChosen && companyId,
      ])
      if (state.searchTabs[name].searching && pendingSearches[name] === searchKey) return
      pendingSearches[name] = searchKey
      const isCurrent = latestRequests[name].start()
      updateSearchTab(name, { searching: true, error: null })
      try {
        const page = isDirectory
          ? await api.searchBusinessDirectory(filters, getSearchMode(name), 1)
          : await api.searchPlaces(trimmedQuery, getSearchMode(name), companyId)
        if (!isCurrent()) return
        const { results } = page
        updateSearchTab(name, {
          ...EMPTY_SEARCH_TAB,
          // Keep the current text of the search field, because the user may have changed it during
          // the search. Only a search that was started with `searchText` replaces it.
          query:
            isDirectory || searchText === undefined
              ? getState().searchTabs[name].query
              : trimmedQuery,
          sort: getState().searchTabs[name].sort,
          selectedKeys: new Set(assignUniqueBusinessKeys(results).map(({ key }) => key)),
          searchResults: {
            searchId: Date.now(),
            mode: isDirectory ? 'b2b' : 'local',
            label: isDirectory ? describeDirectoryFilters(directory) : trimmedQuery,
            results,
            page: 1,
            hasMore: isDirectory && page.has_more,
            total: page.total,
            filters,
          },
        })
      } catch (failure) {
        if (isCurrent())
          updateSearchTab(name, { searching: false, error: getErrorMessage(failure) })
      }
    },

    async loadNextPage() {
      const name = getSearchTabName(getState())
      const { searchResults, searching, saving } = getState().searchTabs[name]
      if (!searchResults || searching || saving) return
      const isCurrent = latestRequests[name].start()
      updateSearchTab(name, { searching: true, error: null })
      try {
        const page = searchResults.page + 1
        const nextPage = await api.searchBusinessDirectory(
          searchResults.filters,
          getSearchMode(name),
          page,
        )
        if (!isCurrent()) return
        const results = mergeBusinessPages(searchResults.results, nextPage.results)
        const hasMore = nextPage.has_more
        updateSearchTab(name, {
          searching: false,
          searchResults: { ...searchResults, results, page, hasMore },
        })
      } catch (failure) {
        if (isCurrent())
          updateSearchTab(name, { searching: false, error: getErrorMessage(failure) })
      }
    },

    /** Saves the selected businesses as a list. The service then starts to research them. */
    async saveSelected() {
      const name = getSearchTabName(getState())
      const { searchResults, selectedKeys, saving } = getState().searchTabs[name]
      const results = assignUniqueBusinessKeys(searchResults?.results ?? [])
        .filter(({ key }) => selectedKeys.has(key))
        .map(({ business }) => business)
      if (!searchResults || results.length === 0 || saving) return
      const isCurrent = latestRequests[name].start()
      // Re-enables the search results after the save if they are still displayed. That's the case
      // if the save has failed, or if the user has started another search during the save that
      // hasn't replaced them.
      const resetSavingState = () => {
        if (getState().searchTabs[name].searchResults === searchResults)
          updateSearchTab(name, { saving: false })
      }
      updateSearchTab(name, { saving: true, searching: false, error: null })
      try {
        const { job_id } = await api.saveBusinessSearchResults({
          results,
          query: searchResults.label,
          mode: getSearchMode(name),
          company_id: (await waitForCompanyId()) ?? undefined,
          source: searchResults.mode === 'b2b' ? 'apollo' : 'combined',
        })
        if (!isCurrent()) {
          resetSavingState()
          return showNotice(
            store,
            'Your list is saved. You’ll find it under “Saved lists.”',
            'info',
          )
        }
        // Show the businesses that were just saved until their list has loaded.
        updateSearchTab(name, {
          ...EMPTY_SEARCH_TAB,
          query: searchResults.label,
          sort: getState().searchTabs[name].sort,
          searchResults: { ...searchResults, results, hasMore: false },
          listId: job_id,
          openTarget: { resultId: null, openedAt: Date.now() },
        })
      } catch (failure) {
        resetSavingState()
        if (isCurrent()) updateSearchTab(name, { error: getErrorMessage(failure) })
        else showNotice(store, `Your list could not be saved. ${getErrorMessage(failure)}`)
      }
    },

    /** Clears the search field and the search results, or closes the opened list. */
    clearSearch() {
      const name = getSearchTabName(getState())
      latestRequests[name].invalidate()
      updateSearchTab(name, EMPTY_SEARCH_TAB)
    },

    toggleSelected(key: string) {
      const next = new Set(getCurrentSearchTab(getState()).selectedKeys)
      if (!next.delete(key)) next.add(key)
      setSelectedBusinessKeys(next)
    },
    setSelectedKeys: setSelectedBusinessKeys,
    toggleExpanded(key: string) {
      const name = getSearchTabName(getState())
      updateSearchTab(name, {
        expandedKey: getState().searchTabs[name].expandedKey === key ? null : key,
      })
    },
  }
}
