import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { isFinished, withKeys, type OpenedList, type Progress } from '../records.ts'
import type * as requests from '../requests.ts'
import { EMPTY_SLOT, type DiveRun, type Slot, type SlotName } from '../search/slot.ts'
import { changeSlot, switchArea, showNotice, type MarketState, type MarketStore } from '../state.ts'

export type ListRequests = Pick<typeof requests, 'loadList'>

interface Dependencies {
  /** Asks about unsaved input before it calls `go`. */
  confirmLeave: (go: () => void) => void
  setCompany: (id: number | null) => void
  /** Called before a list replaces the content of a search area. */
  onOpen: (name: SlotName, opened: OpenedList) => void
}

const SLOT_NAMES = ['find-leads', 'competitors'] as const

/** Saved lists. Each one opens in the search area that it came from. */
export function createLists(
  store: MarketStore,
  api: ListRequests,
  { confirmLeave, setCompany, onOpen }: Dependencies,
) {
  const { getState, setState } = store
  /**
   * Responses that opened a list. They are large, so the list reuses them instead of sending a
   * second request.
   */
  const cachedResponses = new Map<number, OpenedList>()

  async function reopenList(id: number, resultId: number | null) {
    setState({ openingListId: id })
    try {
      const opened = await api.loadList(id)
      const { job, results } = opened
      const name = job.search_mode === 'competitive' ? 'competitors' : 'find-leads'
      onOpen(name, opened)
      cachedResponses.set(id, opened)
      setCompany(job.company_id)
      const resultIndex = results.findIndex((business) => business.id === resultId)
      changeSlot(store, name, {
        ...EMPTY_SLOT,
        sort: getState().slots[name].sort,
        query: job.query_text,
        listId: id,
        progress: getProgress(opened),
        openKey: withKeys(results)[resultIndex]?.key ?? null,
        openTarget: { resultId, token: Date.now() },
      })
      switchArea(store, name)
      setState({ searchType: getState().searchType === 'b2b' ? 'b2b' : 'local' })
    } catch {
      showNotice(
        store,
        'Could not open this saved list. Your research is still saved. Please try again.',
      )
    } finally {
      setState({ openingListId: null })
    }
  }

  /** Opens a saved list in its search area, optionally at one of its businesses. */
  function openList(id: number, resultId: number | null = null): Promise<void> {
    let pendingOpen = Promise.resolve()
    if (getState().openingListId === null)
      confirmLeave(() => {
        pendingOpen = reopenList(id, resultId)
      })
    return pendingOpen
  }

  /** Changes every search area that displays the list. */
  function updateVisibleSlots(id: number, part: Partial<Slot>) {
    for (const name of SLOT_NAMES)
      if (getState().slots[name].listId === id) changeSlot(store, name, part)
  }

  return {
    openList,
    /**
     * Opens a list that was just created, unless the user has switched to another area or search
     * type.
     */
    openNewList(id: number, from: Pick<MarketState, 'area' | 'searchType'>) {
      const { area, searchType } = getState()
      if (area === from.area && searchType === from.searchType) return openList(id)
      return showNotice(store, 'Your list is saved. You’ll find it under “Saved lists”.', 'info')
    },
    /** Loads the displayed list. The first call reuses the response that opened it. */
    async loadList(id: number, signal?: AbortSignal): Promise<OpenedList> {
      const cachedResponse = cachedResponses.get(id)
      cachedResponses.delete(id)
      return cachedResponse ?? api.loadList(id, signal)
    },
    /** Removes a deleted list from the search areas. */
    forgetList: (id: number) => updateVisibleSlots(id, EMPTY_SLOT),
    /**
     * Called when the research of a list restarts. Search areas that display the list show its
     * progress.
     */
    showListProgress(id: number | null, enrichment_note: string, total = 0) {
      const progress = { status: 'enriching', total, enriched: 0, enrichment_note }
      if (id !== null) updateVisibleSlots(id, { progress })
    },
    updateProgress(name: SlotName, listId: number, progress: Progress) {
      const slot = getState().slots[name]
      const hasChanged = !sameJsonContent(slot.progress, progress)
      if (slot.listId === listId && hasChanged) changeSlot(store, name, { progress })
    },
    /**
     * Applies the result of a deep dive, unless another one has been started since. Returns whether
     * it was applied.
     */
    updateDive(name: SlotName, run: DiveRun, part: Partial<Slot>): boolean {
      if (getState().slots[name].dive !== run) return false
      changeSlot(store, name, part)
      return true
    },
  }
}

/** Returns the progress of a finished list, or null if it has to be polled. */
function getProgress({ job }: OpenedList): Progress | null {
  const status = job.enrichment_status || 'complete'
  if (!isFinished({ status })) return null
  const { rows_found, results_enriched } = job
  return {
    status,
    total: rows_found,
    enriched: results_enriched,
    enrichment_note: '',
  }
}
