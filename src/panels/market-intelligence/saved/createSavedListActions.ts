import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { assignUniqueBusinessKeys } from '../businesses.ts'
import { isResearchFinished, type OpenedList, type Progress } from '../records.ts'
import type * as requests from '../requests.ts'
import {
  EMPTY_SEARCH_TAB,
  type DeepDiveRun,
  type SearchTab,
  type SearchTabName,
} from '../search/searchTab.ts'
import {
  changeSearchTabState,
  switchTab,
  showNotice,
  type MarketState,
  type MarketStore,
} from '../state.ts'

export type ListRequests = Pick<typeof requests, 'loadBusinessList'>

interface Dependencies {
  /**
   * Calls `go`, which leaves the current view. If there is unsaved input, first asks whether to
   * discard it, and doesn't call `go` if the user wants to keep it.
   */
  confirmLeave: (go: () => void) => void
  setCompany: (id: number | null) => void
  /** Called before an opened list replaces the content of the tab `name`. */
  onOpen: (name: SearchTabName, opened: OpenedList) => void
}

const SEARCH_TABS = ['find-leads', 'competitors'] as const

/**
 * Creates the actions for saved lists. Lists of leads open in the tab "Find Leads", and lists of
 * competitors in "Competitors".
 */
export function createSavedListActions(
  store: MarketStore,
  api: ListRequests,
  { confirmLeave, setCompany, onOpen }: Dependencies,
) {
  const { getState, setState } = store
  /**
   * Responses that were loaded when the user opened a list, until `loadList` takes them. They are
   * large, so it doesn't request the same data again.
   */
  const unusedResponses = new Map<number, OpenedList>()

  /**
   * Opens a saved list in its tab. With `businessId`, the list scrolls to the business with this
   * id. The promise resolves when the list is displayed, or immediately if the user decides to stay
   * or `confirmLeave` has to wait for a pending save.
   */
  async function openSavedList(id: number, businessId: number | null = null): Promise<void> {
    if (getState().openingListId !== null) return
    let listDisplayed = Promise.resolve()
    confirmLeave(() => {
      listDisplayed = loadAndShowSavedList(id, businessId)
    })
    await listDisplayed
  }

  async function loadAndShowSavedList(id: number, businessId: number | null) {
    setState({ openingListId: id })
    try {
      const opened = await api.loadBusinessList(id)
      const { job, results } = opened
      const tabName = job.search_mode === 'competitive' ? 'competitors' : 'find-leads'
      onOpen(tabName, opened)
      unusedResponses.set(id, opened)
      setCompany(job.company_id)
      const businessIndex = results.findIndex((business) => business.id === businessId)
      changeSearchTabState(store, tabName, {
        ...EMPTY_SEARCH_TAB,
        sort: getState().searchTabs[tabName].sort,
        query: job.query_text,
        listId: id,
        progress: getFinishedResearchProgress(opened),
        expandedKey: assignUniqueBusinessKeys(results)[businessIndex]?.key ?? null,
        openTarget: { resultId: businessId, openedAt: Date.now() },
      })
      switchTab(store, tabName)
      // Other types of search don't display lists, or would show their own heading above the list.
      if (getState().searchType !== 'b2b') setState({ searchType: 'local' })
    } catch {
      showNotice(
        store,
        'Could not open this saved list. Your research is still saved. Please try again.',
      )
    } finally {
      setState({ openingListId: null })
    }
  }

  /** Changes the state of each tab in which the list is opened. */
  function changeTabsShowingList(id: number, changes: Partial<SearchTab>) {
    for (const name of SEARCH_TABS)
      if (getState().searchTabs[name].listId === id) changeSearchTabState(store, name, changes)
  }

  return {
    openList: openSavedList,
    /**
     * Opens a list that was just created. If the user has switched to another tab or search type
     * since, shows a notice instead.
     */
    openNewList(id: number, from: Pick<MarketState, 'view' | 'searchType'>) {
      const { view, searchType } = getState()
      if (view === from.view && searchType === from.searchType) return openSavedList(id)
      return showNotice(store, 'Your list is saved. You’ll find it under “Saved lists.”', 'info')
    },
    /**
     * Loads the data of the opened list. The first call reuses the response that was loaded when
     * the user opened the list, without another request.
     */
    async loadList(id: number, signal?: AbortSignal): Promise<OpenedList> {
      const unusedResponse = unusedResponses.get(id)
      unusedResponses.delete(id)
      return unusedResponse ?? api.loadBusinessList(id, signal)
    },
    /** Closes the list with this id in all tabs after it was deleted. */
    closeDeletedList: (id: number) => changeTabsShowingList(id, EMPTY_SEARCH_TAB),
    /**
     * Called when research on businesses of a list was started again. If the list is open, shows
     * the progress of the research.
     */
    showListProgress(id: number | null, enrichment_note: string, total = 0) {
      const progress = { status: 'enriching', total, enriched: 0, enrichment_note }
      if (id !== null) changeTabsShowingList(id, { progress })
    },
    updateProgress(name: SearchTabName, listId: number, progress: Progress) {
      const searchTab = getState().searchTabs[name]
      const hasChanged = !sameJsonContent(searchTab.progress, progress)
      if (searchTab.listId === listId && hasChanged) changeSearchTabState(store, name, { progress })
    },
    /**
     * Updates the state of a tab when its deep dive makes progress. Returns false and changes
     * nothing if another deep dive has been started since.
     */
    updateTabOfDeepDive(name: SearchTabName, run: DeepDiveRun, part: Partial<SearchTab>): boolean {
      if (getState().searchTabs[name].deepDiveRun !== run) return false
      changeSearchTabState(store, name, part)
      return true
    },
  }
}

/**
 * Returns the research progress of an opened list if the research has finished. Returns null if
 * it's still running, so that its progress has to be loaded.
 */
function getFinishedResearchProgress({ job }: OpenedList): Progress | null {
  const status = job.enrichment_status || 'complete'
  if (!isResearchFinished({ status })) return null
  const { rows_found, results_enriched } = job
  return {
    status,
    total: rows_found,
    enriched: results_enriched,
    enrichment_note: '',
  }
}
