import { createRequestSequence } from '../../../lib/requestSequence.ts'
import { getErrorMessage } from '../../../lib/getErrorMessage.ts'
import { mergePages, assignUniqueKeys } from '../records.ts'
import type * as requests from '../requests.ts'
import {
  changeSlot,
  getCurrentSlot,
  getSearchMode,
  getSlotName,
  showNotice,
  type MarketStore,
} from '../state.ts'
import { getSearchFilters, getSearchText } from './directory.ts'
import { EMPTY_SLOT, type Slot, type SlotName } from './slot.ts'

export type SearchRequests = Pick<
  typeof requests,
  'searchPlaces' | 'searchDirectory' | 'saveResults'
>

/** Creates the actions of both search areas: searching, and selecting and saving results. */
export function createSearches(
  store: MarketStore,
  api: SearchRequests,
  waitForCompanyId: () => Promise<number | null>,
) {
  const getState = store.getState
  const latestRequests: Record<SlotName, ReturnType<typeof createRequestSequence>> = {
    'find-leads': createRequestSequence(),
    competitors: createRequestSequence(),
  }
  /** Identifies the running search of each area, so that it isn't sent twice. */
  const pendingSearches: Partial<Record<SlotName, string>> = {}
  const updateSlot = (name: SlotName, changes: Partial<Slot>) => changeSlot(store, name, changes)
  /** Also clears the error, because it may have been about the number of selected businesses. */
  const setSelectedKeys = (keys: Iterable<string>) =>
    updateSlot(getSlotName(getState()), { selectedKeys: new Set(keys), error: null })

  return {
    /** Makes sure that the response to a running search is ignored. */
    cancelSearch: (name: SlotName) => latestRequests[name].invalidate(),

    /** Searches for `searchText`, or for the text in the search field if it is omitted. */
    async search(searchText?: string) {
      const state = getState()
      const name = getSlotName(state)
      const { companyId, isCompanyChosen, directory, searchType } = state
      const isDirectory = searchType === 'b2b'
      const filters = getSearchFilters(directory)
      const text = (searchText ?? state.slots[name].query).trim()
      if (isDirectory && Object.keys(filters).length === 0)
        return updateSlot(name, { error: 'Enter a company name or choose at least one filter.' })
      if (!isDirectory && !text) return
      // Searches are charged, so pressing Enter twice must not send the same one again. The key
      // only contains the company if the user has chosen it, because the app may preselect one
      // during the search.
      const searchKey = JSON.stringify([isDirectory ? filters : text, isCompanyChosen && companyId])
      if (state.slots[name].searching && pendingSearches[name] === searchKey) return
      pendingSearches[name] = searchKey
      const isCurrent = latestRequests[name].start()
      updateSlot(name, { searching: true, error: null })
      try {
        const page = isDirectory
          ? await api.searchDirectory(filters, getSearchMode(name), 1)
          : await api.searchPlaces(text, getSearchMode(name), companyId)
        if (!isCurrent()) return
        const { results } = page
        updateSlot(name, {
          ...EMPTY_SLOT,
          // Keep the current text of the search field, because the user may have changed it during
          // the search.
          query: isDirectory || searchText === undefined ? getState().slots[name].query : text,
          sort: getState().slots[name].sort,
          selectedKeys: new Set(assignUniqueKeys(results).map(({ key }) => key)),
          searchResults: {
            token: Date.now(),
            mode: isDirectory ? 'b2b' : 'local',
            label: isDirectory ? getSearchText(directory) : text,
            results,
            page: 1,
            hasMore: isDirectory && page.has_more,
            total: page.total,
            filters,
          },
        })
      } catch (failure) {
        if (isCurrent()) updateSlot(name, { searching: false, error: getErrorMessage(failure) })
      }
    },

    async loadNextPage() {
      const name = getSlotName(getState())
      const { searchResults, searching, saving } = getState().slots[name]
      if (!searchResults || searching || saving) return
      const isCurrent = latestRequests[name].start()
      updateSlot(name, { searching: true, error: null })
      try {
        const page = searchResults.page + 1
        const nextPage = await api.searchDirectory(searchResults.filters, getSearchMode(name), page)
        if (!isCurrent()) return
        const results = mergePages(searchResults.results, nextPage.results)
        const hasMore = nextPage.has_more
        updateSlot(name, {
          searching: false,
          searchResults: { ...searchResults, results, page, hasMore },
        })
      } catch (failure) {
        if (isCurrent()) updateSlot(name, { searching: false, error: getErrorMessage(failure) })
      }
    },

    /** Saves the selected businesses as a list. The service then starts to research them. */
    async saveSelected() {
      const name = getSlotName(getState())
      const { searchResults, selectedKeys, saving } = getState().slots[name]
      const results = assignUniqueKeys(searchResults?.results ?? [])
        .filter(({ key }) => selectedKeys.has(key))
        .map(({ business }) => business)
      if (!searchResults || results.length === 0 || saving) return
      const isCurrent = latestRequests[name].start()
      // The user may have started another search that has failed. The same results are then still
      // displayed, and have to be enabled again.
      const finishSaving = () => {
        if (getState().slots[name].searchResults === searchResults)
          updateSlot(name, { saving: false })
      }
      updateSlot(name, { saving: true, searching: false, error: null })
      try {
        const { job_id } = await api.saveResults({
          results,
          query: searchResults.label,
          mode: getSearchMode(name),
          company_id: (await waitForCompanyId()) ?? undefined,
          source: searchResults.mode === 'b2b' ? 'apollo' : 'combined',
        })
        if (!isCurrent()) {
          finishSaving()
          return showNotice(
            store,
            'Your list is saved. You’ll find it under “Saved lists”.',
            'info',
          )
        }
        // Show the saved businesses until the list itself has loaded.
        updateSlot(name, {
          ...EMPTY_SLOT,
          query: searchResults.label,
          sort: getState().slots[name].sort,
          searchResults: { ...searchResults, results, hasMore: false },
          listId: job_id,
          openTarget: { resultId: null, token: Date.now() },
        })
      } catch (failure) {
        finishSaving()
        if (isCurrent()) updateSlot(name, { error: getErrorMessage(failure) })
        else showNotice(store, `Your list could not be saved. ${getErrorMessage(failure)}`)
      }
    },

    /** Removes the results or closes the opened list, and clears the search field. */
    clearSearch() {
      const name = getSlotName(getState())
      latestRequests[name].invalidate()
      updateSlot(name, EMPTY_SLOT)
    },

    toggleSelected(key: string) {
      const next = new Set(getCurrentSlot(getState()).selectedKeys)
      if (!next.delete(key)) next.add(key)
      setSelectedKeys(next)
    },
    setSelectedKeys,
    toggleExpanded(key: string) {
      const name = getSlotName(getState())
      updateSlot(name, { openKey: getState().slots[name].openKey === key ? null : key })
    },
  }
}
