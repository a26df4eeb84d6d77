/*
 * Describes changes to a flat list as individual HTTP calls, each with its own method and path.
 * The builders ignore the latest entries and the new id that they could receive. Method, path and
 * body are fixed when a builder is created, so they reflect what the caller knew at that time.
 */
import { path } from '../../../lib/urls.ts'
import type { Supply } from '../records.ts'
import type { Call, EntryRequestBuilders, SupplyInput, RequestBuilder } from './requestBuilders.ts'

/** Builds the requests for older plans, whose entries are a flat list. */
export const flatListRequestBuilders: EntryRequestBuilders = {
  // Sends all of these fields, even unchanged ones, so the values of the caller replace the stored
  // ones. An empty component type is left out instead of being sent as an empty string.
  save({ item, title, weekday, item_date, item_time, notes, components }) {
    const json = {
      title,
      weekday: weekday || null,
      item_date: item_date || null,
      item_time: item_time || null,
      notes: notes || null,
      recipes: components.map(({ type, ...component }) =>
        type ? { ...component, type } : component,
      ),
    }
    return item
      ? createPlanRequestBuilder('PATCH', path`/items/${item.id}`, json)
      : createPlanRequestBuilder('POST', '/items', json)
  },
  remove: ({ id }) => createPlanRequestBuilder('DELETE', path`/items/${id}`),
  moveToWeekday: ({ id }, weekday) =>
    createPlanRequestBuilder('POST', path`/items/${id}/move`, { weekday }),
  removeComponent: ({ id }, componentId) =>
    createPlanRequestBuilder('DELETE', path`/items/${id}/recipes/${componentId}`),
  attachComponent({ id }, { source, replaceId, ...fields }) {
    if (source)
      return createPlanRequestBuilder('POST', path`/items/${id}/copy-recipe`, {
        ...source,
        ...fields,
      })
    // The id of the old recipe is sent only in the mode that replaces it.
    return createPlanRequestBuilder('POST', path`/items/${id}/attach-recipe`, {
      ...fields,
      mode: replaceId ? 'replace_recipe' : 'append',
      ...(replaceId && { replace_recipe_id: replaceId }),
    })
  },
  addSupply: ({ id }, supply) =>
    createPlanRequestBuilder('POST', path`/items/${id}/supplies`, toLegacySupplyFields(supply)),
  changeSupply: ({ id }, supply, changes) =>
    createPlanRequestBuilder('PATCH', getSupplyPath(id, supply), toLegacySupplyFields(changes)),
  removeSupply: ({ id }, supply) => createPlanRequestBuilder('DELETE', getSupplyPath(id, supply)),
}

export const buildLegacyReorder = (ordered_item_ids: readonly number[]): RequestBuilder =>
  createPlanRequestBuilder('POST', '/items/reorder', { ordered_item_ids })

/**
 * Leaves out `json` if there is no body, as in the calls that delete something.
 */
const createPlanRequestBuilder =
  (method: Call['method'], address: string, json?: object): RequestBuilder =>
  () => ({ method, path: address, ...(json && { json }) })

const getSupplyPath = (itemId: number, { id }: Supply) => path`/items/${itemId}/supplies/${id}`

/**
 * The component is called `merge_group` in these requests. An empty `component_id` becomes a
 * `merge_group` of null, while an `undefined` one is left out and so isn't part of the change.
 */
const toLegacySupplyFields = ({ component_id, unit, ...supply }: Partial<SupplyInput>) => ({
  ...supply,
  ...(unit !== undefined && { unit: unit || null }),
  ...(component_id !== undefined && { merge_group: component_id || null }),
})
