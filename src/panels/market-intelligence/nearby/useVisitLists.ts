import { useState } from 'react'
import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { patchLatestRecord, useLoad, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { confirmAction, useToast } from '../../../kit/ui/index.ts'
import {
  deleteVisitList,
  loadVisitLists,
  loadVisits,
  saveVisit,
  saveVisitList,
  VISITS_PER_PAGE,
  type Place,
  type Visit,
  type VisitList,
} from './nearby.ts'
import type { PendingTextRunner } from './usePendingTextRunner.ts'

export type VisitListsState = ReturnType<typeof useVisitLists>

type VisitDetails = Pick<Visit, 'status' | 'note'>

/**
 * State and actions of the saved lists of businesses to visit: the opened list, and unsaved details
 * of its visits.
 */
export function useVisitLists({ run }: PendingTextRunner) {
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

  const { edits, unsaved, clearEdits, removeSavedEdit, ...visitEdits } = useVisitEdits(openedList)

  const showVisitList = (list: VisitList | null, pageNumber = 1) => {
    clearEdits()
    setOpenedList(list)
    setPage(pageNumber)
  }

  async function loadAndShowVisitPage(id: VisitList['id'], pageNumber: number) {
    setPageLoading(true)
    try {
      showVisitList(await loadVisits(id, pageNumber), pageNumber)
    } finally {
      setPageLoading(false)
    }
  }

  return {
    savedLists,
    openedList,
    page,
    edits,
    deletingId,
    isPageLoading,
    ...visitEdits,

    /**
     * Closes the opened list of visits and then calls `onClosed`. If there are unsaved details, first
     * asks whether to discard them.
     */
    closeList: (onClosed?: () => void) =>
      unsaved.confirmDiscard(() => {
        if (openedList) showVisitList(null)
        onClosed?.()
      }),
    openList: (id: VisitList['id']) =>
      unsaved.confirmDiscard(
        () => void run('Opening your visit list…', () => loadAndShowVisitPage(id, 1)),
      ),
    goToPage: (next: number) =>
      unsaved.confirmDiscard(() => {
        if (!openedList) return
        const text = next > page ? 'Opening next visits…' : 'Opening previous visits…'
        void run(text, () => loadAndShowVisitPage(openedList.id, next))
      }),
    saveAsVisitList: (title: string, places: readonly Place[]) =>
      run('Saving your visit list…', async () => {
        const { id } = await saveVisitList(title, places)
        const items = places.slice(0, VISITS_PER_PAGE).map(createVisitFromPlace)
        showVisitList({ id, title, total: places.length, items })
        showToast('Visit list saved.')
        // Add the new list of visits to the menu of saved lists. If the menu couldn't be loaded
        // before, load it again instead.
        if (savedLists.data) savedLists.change((current) => [{ id, title }, ...current])
        else void savedLists.reload()
      }),
    /** Saves the status and notes of a visit. */
    saveDetails: (visit: Visit) =>
      run('Saving visit details…', async () => {
        const details = edits[visit.place_id]
        if (!openedList || !details) return
        const savedVisit = await unsaved.save(
          () => mergeAndSaveVisit(openedList.id, page, visit, details),
          details,
        )
        setOpenedList({
          ...openedList,
          items: openedList.items.map((other) =>
            other.place_id === visit.place_id ? savedVisit : other,
          ),
        })
        removeSavedEdit(visit.place_id, details)
        showToast('Visit updated.')
      }),
    confirmAndDeleteList(id: VisitList['id'], title: string) {
      if (!confirmAction(`Delete visit list “${title}”? This does not remove any leads.`)) return
      const deleteVisitListAndUpdateView = async () => {
        setDeletingId(id)
        try {
          await deleteVisitList(id)
          savedLists.change((current) => current.filter((list) => list.id !== id))
          // The two ids are from different responses, so one may be a text and the other a number.
          if (String(openedList?.id) === String(id)) showVisitList(null)
        } finally {
          setDeletingId(null)
        }
      }
      void run('Deleting visit list…', deleteVisitListAndUpdateView, title)
    },
  }
}

/** Holds the changes to visits of the opened list until they are saved. */
function useVisitEdits(openedList: VisitList | null) {
  /** Changed details, by the id of the place. */
  const [edits, setEdits] = useState<Readonly<Record<string, VisitDetails>>>({})
  const hasUnsavedVisitChanges = ({ place_id, status, note }: Visit) => {
    const details = edits[place_id]
    return details !== undefined && (details.status !== status || details.note !== note)
  }
  const changedVisits = openedList?.items.filter(hasUnsavedVisitChanges)
  const unsaved = useUnsavedWorkTracker(changedVisits?.map(({ place_id }) => edits[place_id]))
  return {
    edits,
    unsaved,
    hasUnsavedVisitChanges,
    changeDetails: (placeId: string, details: VisitDetails) =>
      setEdits((current) => ({ ...current, [placeId]: details })),
    clearEdits: () => setEdits({}),
    /** Keeps details that the user has typed during the save. */
    removeSavedEdit: (placeId: string, savedDetails: VisitDetails) =>
      setEdits((current) => {
        const { [placeId]: latestDetails, ...otherEdits } = current
        return latestDetails === savedDetails ? otherEdits : current
      }),
  }
}

/**
 * A colleague may have changed the visit since it was loaded, so this applies the user's changes to
 * the latest version.
 */
const mergeAndSaveVisit = (
  listId: VisitList['id'],
  page: number,
  visit: Visit,
  details: VisitDetails,
): Promise<Visit> =>
  patchLatestRecord(
    async () => {
      const { items } = await loadVisits(listId, page)
      return items.find(({ place_id }) => place_id === visit.place_id) ?? visit
    },
    getChangedFields(details, visit),
    async (mergedVisit) => {
      await saveVisit(listId, mergedVisit)
      return mergedVisit
    },
  )

const createVisitFromPlace = (place: Place): Visit => ({
  ...place,
  place_id: place.google_place_id,
  status: 'not_visited',
  business_status: '',
  note: '',
})
