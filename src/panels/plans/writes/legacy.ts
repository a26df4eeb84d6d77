import { path } from '../../../lib/urls.ts'
import type { Supply } from '../records.ts'
import type { Call, EntryWriter, SupplyInput, Write } from './entryWriter.ts'

/** Creates the requests for older plans, whose entries are a flat list. */
export const legacyWriter: EntryWriter = {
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
    return item ? call('PATCH', path`/items/${item.id}`, json) : call('POST', '/items', json)
  },
  remove: ({ id }) => call('DELETE', path`/items/${id}`),
  moveToWeekday: ({ id }, weekday) => call('POST', path`/items/${id}/move`, { weekday }),
  removeComponent: ({ id }, componentId) =>
    call('DELETE', path`/items/${id}/recipes/${componentId}`),
  attachComponent({ id }, { source, replaceId, ...typed }) {
    if (source) return call('POST', path`/items/${id}/copy-recipe`, { ...source, ...typed })
    return call('POST', path`/items/${id}/attach-recipe`, {
      ...typed,
      mode: replaceId ? 'replace_recipe' : 'append',
      ...(replaceId && { replace_recipe_id: replaceId }),
    })
  },
  addSupply: ({ id }, supply) => call('POST', path`/items/${id}/supplies`, supplyFields(supply)),
  changeSupply: ({ id }, supply, changes) =>
    call('PATCH', supplyPath(id, supply), supplyFields(changes)),
  removeSupply: ({ id }, supply) => call('DELETE', supplyPath(id, supply)),
}

export const orderItems = (ordered_item_ids: readonly number[]): Write =>
  call('POST', '/items/reorder', { ordered_item_ids })

const call =
  (method: Call['method'], address: string, json?: object): Write =>
  () => ({ method, path: address, ...(json && { json }) })

const supplyPath = (itemId: number, { id }: Supply) => path`/items/${itemId}/supplies/${id}`

const supplyFields = ({ component_id, unit, ...supply }: Partial<SupplyInput>) => ({
  ...supply,
  ...(unit !== undefined && { unit: unit || null }),
  ...(component_id !== undefined && { merge_group: component_id || null }),
})
