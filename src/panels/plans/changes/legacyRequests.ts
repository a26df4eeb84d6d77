/*
 * Turns each edit of an entry into one call to an endpoint below the plan's address.
 * `getEntryRequestBuilders` picks these builders for plans without an editable tree, and for
 * entries whose `node_uuid` is empty. The paths are relative: `completePlanRequest` puts the
 * plan's address in front and adds the request id. Entries are addressed by their numeric `id`,
 * and the returned functions ignore both of their arguments.
 */
import { path } from '../../../lib/urls.ts'
import type { Supply } from '../componentRecords.ts'
import type { EntryRequestBuilders, SupplyInput, RequestBuilder } from './requestBuilders.ts'

/**
 * For legacy plans, whose entries are a flat list. Unlike in trees, the requests don't depend on the
 * latest entries. They are still functions, so that callers don't have to distinguish the formats.
 */
export const legacyRequestBuilders: EntryRequestBuilders = {
  save({ item, title, weekday, item_date, item_time, notes, components }) {
    // Empty inputs are sent as null, so a cleared weekday arrives as `weekday: null`. A component
    // with an empty `type` is sent without that key.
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
    if (item) return () => ({ method: 'PATCH', path: path`/items/${item.id}`, json })
    return () => ({ method: 'POST', path: '/items', json })
  },

  remove:
    ({ id }) =>
    () => ({ method: 'DELETE', path: path`/items/${id}` }),

  moveToWeekday:
    ({ id }, weekday) =>
    () => ({ method: 'POST', path: path`/items/${id}/move`, json: { weekday } }),

  removeComponent:
    ({ id }, componentId) =>
    () => ({ method: 'DELETE', path: path`/items/${id}/recipes/${componentId}` }),

  attachComponent({ id }, { copiedComponent, replaceId, ...fields }) {
    if (copiedComponent) {
      const json = { ...copiedComponent, ...fields }
      return () => ({ method: 'POST', path: path`/items/${id}/copy-recipe`, json })
    }
    // With `replaceId` 'r1', the body gets the mode 'replace_recipe' and `replace_recipe_id:
    // 'r1'`. With null, the mode is 'append' and the id is left out.
    const json = {
      ...fields,
      mode: replaceId ? 'replace_recipe' : 'append',
      ...(replaceId && { replace_recipe_id: replaceId }),
    }
    return () => ({ method: 'POST', path: path`/items/${id}/attach-recipe`, json })
  },

  addSupply:
    ({ id }, supply) =>
    () => ({
      method: 'POST',
      path: path`/items/${id}/supplies`,
      json: toLegacySupplyFields(supply),
    }),

  changeSupply:
    ({ id }, supply, changes) =>
    () => ({
      method: 'PATCH',
      path: getSupplyPath(id, supply),
      json: toLegacySupplyFields(changes),
    }),

  removeSupply:
    ({ id }, supply) =>
    () => ({ method: 'DELETE', path: getSupplyPath(id, supply) }),
}

export const getLegacyOrderRequestBuilder =
  (ordered_item_ids: readonly number[]): RequestBuilder =>
  () => ({ method: 'POST', path: '/items/reorder', json: { ordered_item_ids } })

const getSupplyPath = (itemId: number, { id }: Supply) => path`/items/${itemId}/supplies/${id}`

/**
 * Undefined and empty differ here, because `changeSupply` passes partial changes. `{ quantity: 2
 * }` stays as it is, while `{ unit: '' }` becomes `{ unit: null }`. `component_id` is sent under
 * the name `merge_group`.
 */
const toLegacySupplyFields = ({ component_id, unit, ...supply }: Partial<SupplyInput>) => ({
  ...supply,
  ...(unit !== undefined && { unit: unit || null }),
  ...(component_id !== undefined && { merge_group: component_id || null }),
})
