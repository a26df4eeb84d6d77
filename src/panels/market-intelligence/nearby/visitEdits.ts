import { useState } from 'react'
import { getChangedFields } from '../../../kit/data/changedFields.ts'
import { patchLatestRecord, useUnsavedWorkTracker } from '../../../kit/data/index.ts'
import { loadVisitList, saveVisit, type Visit, type VisitList } from './visits.ts'

/** What the user can change about a visit. */
type VisitDetails = Pick<Visit, 'status' | 'note'>

/** Holds the changes to visits of the opened list until they are saved. */
export function useVisitEdits(openedList: VisitList | null) {
  /** Changed details, by the id of the place. */
  const [editedDetails, setEditedDetails] = useState<Readonly<Record<string, VisitDetails>>>({})
  const getDetails = ({ place_id, status, note }: Visit): VisitDetails =>
    editedDetails[place_id] ?? { status, note }
  const hasUnsavedChanges = (visit: Visit) => {
    const { status, note } = getDetails(visit)
    return status !== visit.status || note !== visit.note
  }
  const changedVisits = openedList?.items.filter(hasUnsavedChanges)
  const unsaved = useUnsavedWorkTracker(
    changedVisits?.map(({ place_id }) => editedDetails[place_id]),
  )
  return {
    /** Returns the status and notes of a visit, including unsaved changes. */
    getDetails,
    hasUnsavedChanges,
    unsaved,
    changeDetails: (placeId: string, details: VisitDetails) =>
      setEditedDetails((current) => ({ ...current, [placeId]: details })),
    clear: () => setEditedDetails({}),
    /**
     * Removes the changes that were saved. Keeps those that the user has made during the save: they
     * are then in another object.
     */
    removeSaved: (placeId: string, savedDetails: VisitDetails) =>
      setEditedDetails((current) => {
        const { [placeId]: latestDetails, ...otherEdits } = current
        return latestDetails === savedDetails ? otherEdits : current
      }),
  }
}

interface VisitToSave {
  listId: VisitList['id']
  /** Number of the page that contains the visit. */
  page: number
  /** The visit without the user's changes. */
  visit: Visit
  details: VisitDetails
}

/**
 * Saves the changed details of a visit. A colleague may have changed the visit since it was loaded,
 * so this applies only the user's changes to the latest version.
 */
export const mergeAndSaveVisit = ({ listId, page, visit, details }: VisitToSave): Promise<Visit> =>
  patchLatestRecord({
    loadLatest: async () => {
      const { items } = await loadVisitList(listId, page)
      return items.find(({ place_id }) => place_id === visit.place_id) ?? visit
    },
    changes: getChangedFields(details, visit),
    save: async (mergedVisit) => {
      await saveVisit(listId, mergedVisit)
      return mergedVisit
    },
  })
