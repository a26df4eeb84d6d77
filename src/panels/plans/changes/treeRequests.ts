/*
 * Turns edits of an entry into operations on its tree node, which is addressed by `node_uuid`.
 * `completePlanRequest` wraps the operations in a change set with the plan's version. Copying a
 * component is the exception, as it calls an endpoint with the numeric item id. Only `save` reads
 * the latest entries, because it needs the stored node and the positions on its level. Added
 * records take their id from `newId`, which stays the same when a request is retried.
 */
import { path } from '../../../lib/urls.ts'
import { componentKindOfItem } from '../componentLabels.ts'
import type { PlanItem } from '../entryRecords.ts'
import { getNodeFieldsOfEntry } from './getNodeFieldsOfEntry.ts'
import { createNodeAddition, createNodeUpdate, findNodeInEntries } from './nodeChangeSets.ts'
import { getNodeRemovalRequestBuilder } from './nodeRequests.ts'
import type { ComponentInput, EntryRequestBuilders, RequestBuilder } from './requestBuilders.ts'

/**
 * For plans whose entries are stored as the nodes of a tree. Each function returns a
 * `RequestBuilder`, which is called with the latest entries just before the request is sent.
 */
export const treeRequestBuilders: EntryRequestBuilders = {
  save: (entry) => (latestEntries, newId) => {
    const { item, entryType, parentId } = entry
    // `body: null` comes before the spread, so that the text of notes and logs replaces it. Other
    // new entries store their text in `fields.notes` and keep the null.
    if (!item?.node_uuid)
      return createNodeAddition(latestEntries, newId, parentId, {
        kind: entryType.type === 'note' ? 'note' : 'item',
        body: null,
        ...getNodeFieldsOfEntry(entry, null),
      })
    // The lookup happens inside the returned function, so the status and fields carried over come
    // from the latest tree, not from the item the user clicked.
    const node = findNodeInEntries(latestEntries, item.node_uuid)
    // If `from` equals `to`, only the fields are updated. A change from 'a' to null also moves the
    // node to the end of the top level.
    return createNodeUpdate(latestEntries, item.node_uuid, getNodeFieldsOfEntry(entry, node), {
      from: node?.parent_id ?? (item.parent_node_uuid || null),
      to: parentId,
    })
  },

  remove: ({ node_uuid }) => getNodeRemovalRequestBuilder(node_uuid),

  // The schedule is sent with all three of its fields, so the entry's date and time are repeated
  // next to the new weekday.
  moveToWeekday:
    ({ node_uuid, item_date, item_time }, weekday) =>
    () => ({
      operations: [
        {
          type: 'update_node',
          node_id: node_uuid,
          changes: {
            schedule: { weekday, item_date: item_date || null, item_time: item_time || null },
          },
        },
      ],
    }),

  // The copy has to be checked first, because it can have a `replaceId` too, which `copyComponent`
  // passes on itself.
  attachComponent(item, input) {
    if (input.copiedComponent) return copyComponent(item, input)
    if (input.replaceId) return replaceComponent(item, input)
    return addComponent(item, input)
  },

  removeComponent:
    ({ node_uuid }, component_id) =>
    () => ({ operations: [{ type: 'remove_component', node_id: node_uuid, component_id }] }),

  addSupply:
    ({ node_uuid }, { name, quantity, unit, component_id }) =>
    (_latestEntries, newId) => ({
      operations: [
        {
          type: 'add_supply',
          node_id: node_uuid,
          supply: {
            id: newId,
            name,
            quantity,
            unit: unit || null,
            raw_text: null,
            notes: null,
            component_id: component_id || null,
            shopping_eligible: true,
            fields: {},
          },
        },
      ],
    }),

  changeSupply({ node_uuid }, { supply_uuid }, { component_id, unit, ...otherChanges }) {
    // Runs when the builder is created, not when the request is sent, so a missing id throws
    // before a request exists.
    const supply_id = requireSupplyId(supply_uuid)
    // Only keys that were passed are sent: `{ unit: '' }` becomes `{ unit: null }`, and an omitted
    // `component_id` stays omitted.
    const changes = {
      ...otherChanges,
      ...(component_id !== undefined && { component_id: component_id || null }),
      ...(unit !== undefined && { unit: unit || null }),
    }
    return () => ({
      operations: [{ type: 'update_supply', node_id: node_uuid, supply_id, changes }],
    })
  },

  removeSupply({ node_uuid }, { supply_uuid }) {
    const supply_id = requireSupplyId(supply_uuid)
    return () => ({ operations: [{ type: 'remove_supply', node_id: node_uuid, supply_id }] })
  },
}

/**
 * The result has a `path` instead of `operations`, so `completePlanRequest` adds the plan's
 * version and the request id directly to this body.
 */
const copyComponent =
  ({ id }: PlanItem, { copiedComponent, replaceId, ...fields }: ComponentInput): RequestBuilder =>
  () => ({
    method: 'POST',
    path: path`/items/${id}/copy-recipe`,
    json: { ...copiedComponent, ...fields, replace_component_id: replaceId },
  })

const replaceComponent =
  (item: PlanItem, input: ComponentInput): RequestBuilder =>
  () => ({
    operations: [
      {
        type: 'update_component',
        node_id: item.node_uuid,
        component_id: input.replaceId,
        changes: toComponentFields(item, input),
      },
    ],
  })

/**
 * The component's id is `newId` with the prefix 'c-', so a retry adds the same component.
 */
const addComponent =
  (item: PlanItem, input: ComponentInput): RequestBuilder =>
  (_latestEntries, newId) => ({
    operations: [
      {
        type: 'add_component',
        node_id: item.node_uuid,
        component: {
          id: `c-${newId}`,
          overview: '',
          instructions: '',
          is_placeholder: false,
          ...toComponentFields(item, input),
        },
      },
    ],
  })

/**
 * Shared by adding and replacing. The type follows from the entry, and the enrichment state only
 * from whether there is a URL, so a replacement doesn't inherit the old state.
 */
const toComponentFields = (item: PlanItem, { title, url, notes }: ComponentInput) => ({
  type: componentKindOfItem(item),
  title,
  url,
  notes,
  enrichment: { state: url ? 'ready' : 'not_applicable' },
  fields: {},
})

function requireSupplyId(supplyId: string): string {
  if (supplyId) return supplyId
  throw new Error('Canonical supply identity is missing. Reload the plan and try again.')
}
