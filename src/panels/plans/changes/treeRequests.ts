import { path } from '../../../lib/urls.ts'
import { componentKindOfItem } from '../componentLabels.ts'
import { entryNodeTypeName, isCompletedEntryStatus, isTextEntryType } from '../kinds.ts'
import type { PlanComponent } from '../componentRecords.ts'
import type { PlanItem } from '../entryRecords.ts'
import type { PlanNode } from '../treeRecords.ts'
import { createNodeAddition, createNodeUpdate, findNodeInEntries } from './nodeChangeSets.ts'
import { getNodeRemovalRequestBuilder } from './nodeRequests.ts'
import type {
  ComponentInput,
  EntryInput,
  EntryRequestBuilders,
  RequestBuilder,
} from './requestBuilders.ts'

/**
 * For plans whose entries are stored as the nodes of a tree. Each function returns a
 * `RequestBuilder`, which is called with the latest entries just before the request is sent.
 */
export const treeRequestBuilders: EntryRequestBuilders = {
  save: (entry) => (latestEntries, newId) => {
    const { item, entryType, parentId } = entry
    if (!item?.node_uuid)
      return createNodeAddition(latestEntries, newId, parentId, {
        kind: entryType.type === 'note' ? 'note' : 'item',
        body: null,
        ...getNodeFieldsOfEntry(entry, null),
      })
    const node = findNodeInEntries(latestEntries, item.node_uuid)
    return createNodeUpdate(latestEntries, item.node_uuid, getNodeFieldsOfEntry(entry, node), {
      from: node?.parent_id ?? (item.parent_node_uuid || null),
      to: parentId,
    })
  },

  remove: ({ node_uuid }) => getNodeRemovalRequestBuilder(node_uuid),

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
    const supply_id = requireSupplyId(supply_uuid)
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

/** `node` is the stored version of the entry, or null for a new one. */
function getNodeFieldsOfEntry(entry: EntryInput, node: PlanNode | null) {
  const { item, entryType, log } = entry
  const role = entryNodeTypeName(entryType.type)
  const componentKind = componentKindOfItem(item ?? { role, components: [] })
  const { notes, ...body } = isTextEntryType(entryType.type)
    ? getTextFieldsOfNoteOrLog(entry.notes, node)
    : getTextFieldsOfOtherEntry(entry.notes, item, node)
  return {
    title: entry.title,
    role,
    status: entryType.checkable ? getCompletedStatusOrPending(node) : null,
    schedule: {
      weekday: entry.weekday || null,
      item_date: entry.item_date || null,
      item_time: entry.item_time || null,
    },
    components: entry.components.map((component) =>
      toStoredComponent(component, componentKind, item, node),
    ),
    fields: { ...node?.fields, notes, ...(log && { log }) },
    ...body,
  }
}

// Each entry has two fields for text: the `body` of its node, and the `notes`. Its type decides which
// one is used, but some stored entries have the same text in both. Saving one field must not leave an
// outdated copy in the other.

/** Notes and logs store their text as the `body`. */
function getTextFieldsOfNoteOrLog(text: string, node: PlanNode | null) {
  const storedNotes = node?.fields['notes']
  const areNotesCopyOfBody = storedNotes === node?.body
  return { body: text || null, notes: areNotesCopyOfBody ? null : storedNotes || null }
}

/** Other entries store their text as `notes`. Without `body`, the stored one stays unchanged. */
function getTextFieldsOfOtherEntry(text: string, item: PlanItem | null, node: PlanNode | null) {
  const notes = text || null
  const isBodyCopyOfNotes = Boolean(item?.notes) && item?.notes === node?.body
  const hasTextChanged = item?.notes !== text
  // Delete the copy. Otherwise, the old text would reappear when the user deletes the notes.
  return isBodyCopyOfNotes && hasTextChanged ? { notes, body: null } : { notes }
}

const getCompletedStatusOrPending = (node: PlanNode | null) =>
  node && isCompletedEntryStatus(node.status) ? node.status : 'pending'

function toStoredComponent(
  component: PlanComponent,
  componentKind: string,
  item: PlanItem | null,
  node: PlanNode | null,
) {
  const storedComponent = node?.components.find(({ id }) => id === component.id)
  // If the URL of the component has changed, the service has to read the new web page, so reset the
  // status of reading it.
  const hasNewUrl = component.url !== (storedComponent?.url ?? '')
  const enrichment = hasNewUrl ? null : item?.component_enrichment_states[component.id]
  return {
    ...storedComponent,
    ...component,
    type: component.type || componentKind,
    enrichment: enrichment ?? { state: component.url ? 'ready' : 'not_applicable' },
    fields: storedComponent?.fields ?? {},
  }
}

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
