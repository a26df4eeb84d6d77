import { path } from '../../../lib/urls.ts'
import type { Supply } from '../records.ts'
import type {
  EndpointRequest,
  EntryRequestBuilders,
  SupplyInput,
  RequestBuilder,
} from './requestBuilders.ts'

/** For legacy plans, whose entries are a flat list. */
export const legacyRequestBuilders: EntryRequestBuilders = {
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
      ? createRequestBuilder('PATCH', path`/items/${item.id}`, json)
      : createRequestBuilder('POST', '/items', json)
  },
  remove: ({ id }) => createRequestBuilder('DELETE', path`/items/${id}`),
  moveToWeekday: ({ id }, weekday) =>
    createRequestBuilder('POST', path`/items/${id}/move`, { weekday }),
  removeComponent: ({ id }, componentId) =>
    createRequestBuilder('DELETE', path`/items/${id}/recipes/${componentId}`),
  attachComponent({ id }, { source, replaceId, ...fields }) {
    if (source)
      return createRequestBuilder('POST', path`/items/${id}/copy-recipe`, {
        ...source,
        ...fields,
      })
    return createRequestBuilder('POST', path`/items/${id}/attach-recipe`, {
      ...fields,
      mode: replaceId ? 'replace_recipe' : 'append',
      ...(replaceId && { replace_recipe_id: replaceId }),
    })
  },
  addSupply: ({ id }, supply) =>
    createRequestBuilder('POST', path`/items/${id}/supplies`, toLegacySupplyFields(supply)),
  changeSupply: ({ id }, supply, changes) =>
    createRequestBuilder('PATCH', getSupplyPath(id, supply), toLegacySupplyFields(changes)),
  removeSupply: ({ id }, supply) => createRequestBuilder('DELETE', getSupplyPath(id, supply)),
}

export const getLegacyOrderRequestBuilder = (ordered_item_ids: readonly number[]): RequestBuilder =>
  createRequestBuilder('POST', '/items/reorder', { ordered_item_ids })

/**
 * Returns a function, as for plans with a tree. But requests of legacy plans don't depend on the
 * latest entries, so it always returns the same request.
 */
const createRequestBuilder =
  (method: EndpointRequest['method'], address: string, json?: object): RequestBuilder =>
  () => ({ method, path: address, ...(json && { json }) })

const getSupplyPath = (itemId: number, { id }: Supply) => path`/items/${itemId}/supplies/${id}`

const toLegacySupplyFields = ({ component_id, unit, ...supply }: Partial<SupplyInput>) => ({
  ...supply,
  ...(unit !== undefined && { unit: unit || null }),
  ...(component_id !== undefined && { merge_group: component_id || null }),
})
