import { sameJsonContent } from '../../../lib/sameJsonContent.ts'
import { isFinished, withKeys, type OpenedList, type Progress } from '../records.ts'
import type * as requests from '../requests.ts'
import { EMPTY_SLOT, type DiveRun, type Slot, type SlotName } from '../search/slot.ts'
import { changeSlot, goTo, tell, type MarketState, type MarketStore } from '../state.ts'

export type ListRequests = Pick<typeof requests, 'loadList'>

interface Ports {
  /** Asks about typed text before it goes. */
  confirmLeave: (go: () => void) => void
  setCompany: (id: number | null) => void
  /** A list is about to take the place of what stands in a search area. */
  onOpen: (name: SlotName, opened: OpenedList) => void
}

const SLOT_NAMES = ['find-leads', 'competitors'] as const

/** Saved lists, which open in the area of the search that they came from. */
export function createLists(
  store: MarketStore,
  api: ListRequests,
  { confirmLeave, setCompany, onOpen }: Ports,
) {
  const { getState: now, setState } = store
  /** Lists come with the answer that opened them, which is large: nobody asks for it twice. */
  const firstAnswers = new Map<number, OpenedList>()

  async function reopenList(id: number, resultId: number | null) {
    setState({ opening: id })
    try {
      const opened = await api.loadList(id)
      const { job, results } = opened
      const name = job.search_mode === 'competitive' ? 'competitors' : 'find-leads'
      onOpen(name, opened)
      firstAnswers.set(id, opened)
      setCompany(job.company_id)
      const at = results.findIndex((business) => business.id === resultId)
      changeSlot(store, name, {
        ...EMPTY_SLOT,
        sort: now().slots[name].sort,
        query: job.query_text,
        listId: id,
        progress: progressOf(opened),
        openKey: withKeys(results)[at]?.key ?? null,
        place: { resultId, token: Date.now() },
      })
      goTo(store, name)
      setState({ searchType: now().searchType === 'b2b' ? 'b2b' : 'local' })
    } catch {
      tell(store, 'Could not open this saved list. Your research is still saved. Please try again.')
    } finally {
      setState({ opening: null })
    }
  }

  /** Brings a saved list back into its search area, at one of its businesses where one is named. */
  function openList(id: number, resultId: number | null = null): Promise<void> {
    let opening = Promise.resolve()
    if (now().opening === null)
      confirmLeave(() => {
        opening = reopenList(id, resultId)
      })
    return opening
  }

  /** In whichever areas a list is shown. */
  function changeShown(id: number, part: Partial<Slot>) {
    for (const name of SLOT_NAMES)
      if (now().slots[name].listId === id) changeSlot(store, name, part)
  }

  return {
    openList,
    /** A list that was just made opens by itself, unless the user has gone on elsewhere meanwhile. */
    openNewList(id: number, from: Pick<MarketState, 'area' | 'searchType'>) {
      const { area, searchType } = now()
      if (area === from.area && searchType === from.searchType) return openList(id)
      return tell(store, 'Your list is saved. You’ll find it under “Saved lists”.', 'info')
    },
    /** For the list that is shown. */
    async loadList(id: number, signal?: AbortSignal): Promise<OpenedList> {
      const first = firstAnswers.get(id)
      firstAnswers.delete(id)
      return first ?? api.loadList(id, signal)
    },
    /** It was deleted: no search area shows it any more. */
    forgetList: (id: number) => changeShown(id, EMPTY_SLOT),
    /** Research of a list begins again: wherever it is shown, its progress is followed. */
    followList(id: number | null, enrichment_note: string, total = 0) {
      const progress = { status: 'enriching', total, enriched: 0, enrichment_note }
      if (id !== null) changeShown(id, { progress })
    },
    updateProgress(name: SlotName, listId: number, progress: Progress) {
      const slot = now().slots[name]
      const isNews = !sameJsonContent(slot.progress, progress)
      if (slot.listId === listId && isNews) changeSlot(store, name, { progress })
    },
    /** What becomes of a deep dive, unless another one has taken its place. */
    updateDive(name: SlotName, run: DiveRun, part: Partial<Slot>): boolean {
      if (now().slots[name].dive !== run) return false
      changeSlot(store, name, part)
      return true
    },
  }
}

/** A list whose research is done needs nobody to follow it. */
function progressOf({ job }: OpenedList): Progress | null {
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
