import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import type { createLatestRequestTracker } from '../../../lib/requestSequence.ts'
import { assignUniqueBusinessKeys } from '../businesses.ts'
import type * as requests from '../requests.ts'
import {
  changeSearchTabState,
  getSearchMode,
  getSearchTabName,
  showNotice,
  type MarketStore,
} from '../state.ts'
import { EMPTY_SEARCH_TAB, type SearchTab, type SearchTabName } from './searchTab.ts'

export type SaveRequests = Pick<typeof requests, 'saveBusinessSearchResults'>

interface SaveOptions {
  api: SaveRequests
  latestRequests: Record<SearchTabName, ReturnType<typeof createLatestRequestTracker>>
  waitForCompanyId: () => Promise<number | null>
}

/**
 * Saves the selected businesses as a list, and opens it. The service then starts to research them.
 * If the user starts another search or opens another list during the save, only shows a notice.
 */
export async function saveSelectedBusinesses(
  store: MarketStore,
  { api, latestRequests, waitForCompanyId }: SaveOptions,
): Promise<void> {
  const { getState } = store
  const tabName = getSearchTabName(getState())
  const updateTab = (changes: Partial<SearchTab>) => changeSearchTabState(store, tabName, changes)
  const { searchResults, selectedKeys, saving } = getState().searchTabs[tabName]
  const selectedBusinesses = assignUniqueBusinessKeys(searchResults?.results ?? [])
    .filter(({ key }) => selectedKeys.has(key))
    .map(({ business }) => business)
  if (!searchResults || selectedBusinesses.length === 0 || saving) return

  // This also cancels a running search, whose results would replace those that are being saved.
  const isCurrent = latestRequests[tabName].start()
  updateTab({ saving: true, searching: false, error: null })
  /**
   * Enables saving again, unless another search or list has already replaced the displayed results,
   * together with the whole state of the tab.
   */
  const endSavingIfStillDisplayed = () => {
    const areResultsDisplayed = getState().searchTabs[tabName].searchResults === searchResults
    if (areResultsDisplayed) updateTab({ saving: false })
  }
  try {
    const { job_id } = await api.saveBusinessSearchResults({
      results: selectedBusinesses,
      query: searchResults.label,
      mode: getSearchMode(tabName),
      company_id: (await waitForCompanyId()) ?? undefined,
      source: searchResults.isFromDirectory ? 'apollo' : 'combined',
    })
    if (!isCurrent()) {
      endSavingIfStillDisplayed()
      return showNotice(store, 'Your list is saved. You’ll find it under “Saved lists.”', 'info')
    }
    updateTab({
      ...EMPTY_SEARCH_TAB,
      query: searchResults.label,
      sort: getState().searchTabs[tabName].sort,
      // Show the businesses that were just saved until their list has loaded.
      searchResults: { ...searchResults, results: selectedBusinesses, hasMore: false },
      listId: job_id,
      openTarget: { resultId: null, openedAt: Date.now() },
    })
  } catch (failure) {
    endSavingIfStillDisplayed()
    if (isCurrent()) updateTab({ error: getErrorMessage(failure) })
    else showNotice(store, `Your list could not be saved. ${getErrorMessage(failure)}`)
  }
}
