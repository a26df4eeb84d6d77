import { idAsIs, list, number, object, oneOf, text, textId, type Read } from '../../../lib/read.ts'
import { idempotentRequest } from '../client.ts'
import { placeFields, requestNearby, SAVE_OPTIONS, SAVE_URL, type Place } from './nearby.ts'

/** A business that the user wants to visit, with the status and notes of the visit. */
const readVisit = object({
  ...placeFields,
  place_id: textId,
  business_status: text,
  status: oneOf('not_visited', 'dropped_off', 'follow_up', 'not_interested'),
  note: text,
})
export type Visit = Read<typeof readVisit>
export type VisitStatus = Visit['status']

const readVisitList = object({
  id: idAsIs,
  title: text,
  total: number,
  /** The visits on the current page of the list. */
  items: list(readVisit),
})
export type VisitList = Read<typeof readVisitList>

export const VISITS_PER_PAGE = 20

export const VISIT_STATUSES: readonly { value: VisitStatus; label: string }[] = [
  { value: 'not_visited', label: 'Not visited' },
  { value: 'dropped_off', label: 'Dropped off' },
  { value: 'follow_up', label: 'Follow up' },
  { value: 'not_interested', label: 'Not interested' },
]

export async function loadVisitLists() {
  const { lists } = await requestNearby(
    'lists',
    object({ lists: list(object({ id: idAsIs, title: text })) }),
  )
  return lists
}

export const loadVisitList = (list_id: VisitList['id'], page: number) =>
  requestNearby('list', readVisitList, { list_id, page })

/** Saves places as a new list. `sent` is their original data, which the service expects unchanged. */
export const saveVisitList = (title: string, places: readonly Place[]) =>
  idempotentRequest.create(
    SAVE_URL,
    { nearby_action: 'visit_save', title, results: places.map(({ sent }) => sent) },
    { ...SAVE_OPTIONS, read: object({ id: idAsIs }) },
  )

export const deleteVisitList = (list_id: VisitList['id']) =>
  idempotentRequest.update(
    SAVE_URL,
    { nearby_action: 'visit_delete', list_id },
    { ...SAVE_OPTIONS, changedItem: list_id },
  )

export const saveVisit = (list_id: VisitList['id'], { place_id, status, note }: Visit) =>
  idempotentRequest.update(
    SAVE_URL,
    { nearby_action: 'visit_update', list_id, place_id, status, note },
    { ...SAVE_OPTIONS, changedItem: [list_id, place_id] },
  )
