import { useState } from 'react'
import { useLoad } from '../../../kit/data/index.ts'
import { confirmAction, useToast } from '../../../kit/ui/index.ts'
import type { Place } from './nearby.ts'
import {
  deleteVisitList,
  loadVisitLists,
  loadVisitList,
  saveVisitList,
  VISITS_PER_PAGE,
  type Visit,
  type VisitList,
} from './visits.ts'
import type { NearbyRequestRunner } from './useNearbyRequestRunner.ts'
import { mergeAndSaveVisit, useVisitEdits } from './visitEdits.ts'

export type VisitListsState = ReturnType<typeof useVisitLists>

/**
 * State and actions of the saved lists of businesses to visit: the opened list, and unsaved details
 * of its visits.
 */
export function useVisitLists({ runWithProgressText }: NearbyRequestRunner) {
  const savedLists = useLoad(['market visit lists'], loadVisitLists)
  const showToast = useToast(5000)
  const [openedList, setOpenedList] = useState<VisitList | null>(null)
  const [page, setPage] = useState(1)
  const [deletingId, setDeletingId] = useState<VisitList['id'] | null>(null)
  /**
   * True while another page or list of visits is loading. The fields are then disabled, because new
   * input would be lost.
   */
  const [isPageLoading, setPageLoading] = useState(false)

  const visitEdits = useVisitEdits(openedList)
  const { confirmDiscard, trackSave } = visitEdits.unsaved

  const showVisitList = (list: VisitList | null, pageNumber = 1) => {
    visitEdits.clear()
    setOpenedList(list)
    setPage(pageNumber)
  }

  async function loadAndShowVisitPage(id: VisitList['id'], pageNumber: number) {
    setPageLoading(true)
    try {
      showVisitList(await loadVisitList(id, pageNumber), pageNumber)
    } finally {
      setPageLoading(false)
    }
  }

  return {
    savedLists,
    openedList,
    page,
    deletingId,
    isPageLoading,
    visitEdits,

    /**
     * Closes the opened list of visits, if there is one, and then calls `afterClosing`. If there
     * are unsaved details, first asks whether to discard them.
     */
    confirmAndCloseList: (afterClosing?: () => void) =>
      confirmDiscard(() => {
        if (openedList) showVisitList(null)
        afterClosing?.()
      }),
    openList: (id: VisitList['id']) =>
      confirmDiscard(
        () =>
          void runWithProgressText('Opening your visit list…', () => loadAndShowVisitPage(id, 1)),
      ),
    goToPage: (next: number) =>
      confirmDiscard(() => {
        if (!openedList) return
        const text = next > page ? 'Opening next visits…' : 'Opening previous visits…'
        void runWithProgressText(text, () => loadAndShowVisitPage(openedList.id, next))
      }),
    saveAsVisitList: (title: string, places: readonly Place[]) =>
      runWithProgressText('Saving your visit list…', async () => {
        const { id } = await saveVisitList(title, places)
        const items = places.slice(0, VISITS_PER_PAGE).map(createVisitFromPlace)
        showVisitList({ id, title, total: places.length, items })
        showToast('Visit list saved.')
        // Add the new list of visits to the menu of saved lists. If the menu couldn't be loaded
        // before, load it again instead.
        if (savedLists.data) savedLists.setData((current) => [{ id, title }, ...current])
        else void savedLists.reload()
      }),
    /** Saves the status and notes of a visit. */
    saveDetails: (visit: Visit) =>
      runWithProgressText('Saving visit details…', async () => {
        if (!openedList) return
        const details = visitEdits.getDetails(visit)
        const saveVisit = () => mergeAndSaveVisit({ listId: openedList.id, page, visit, details })
        // Only these details are being saved. Those of other visits stay unsaved.
        const savedVisit = await trackSave(saveVisit, details)
        setOpenedList({
          ...openedList,
          items: openedList.items.map((other) =>
            other.place_id === visit.place_id ? savedVisit : other,
          ),
        })
        visitEdits.removeSaved(visit.place_id, details)
        showToast('Visit updated.')
      }),
    confirmAndDeleteList(id: VisitList['id'], title: string) {
      if (!confirmAction(`Delete visit list “${title}”? This does not remove any leads.`)) return
      const deleteVisitListAndUpdateView = async () => {
        setDeletingId(id)
        try {
          await deleteVisitList(id)
          savedLists.setData((current) => current.filter((list) => list.id !== id))
          // The two ids are from different responses, so one may be a text and the other a number.
          if (String(openedList?.id) === String(id)) showVisitList(null)
        } finally {
          setDeletingId(null)
        }
      }
      void runWithProgressText('Deleting visit list…', deleteVisitListAndUpdateView, title)
    },
  }
}

const createVisitFromPlace = (place: Place): Visit => ({
  ...place,
  place_id: place.google_place_id,
  status: 'not_visited',
  business_status: '',
  note: '',
})
