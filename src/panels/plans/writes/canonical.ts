/*
 * Turns edits of a plan's tree into lists of operations on nodes, except for copying a recipe,
 * which is a call to its own path. The exported functions return builders that run later with the
 * latest entries, so where parents, positions or stored fields matter, they come from the tree as
 * it is then. Adding and moving a node share one path: the end of the target level is looked up,
 * its nodes are renumbered if necessary, and the actual operation comes last. No state is kept
 * between calls.
 */
import { path } from '../../../lib/urls.ts'
import {
  componentKindOfItem,
  entryNodeTypeName,
  isCompletedEntryStatus,
  isTextEntryType,
} from '../kinds.ts'
import {
  findPlanNode,
  nextPlannerPosition,
  planLevelChildren,
  positionKeyForIndex,
  type Renumbered,
} from '../nodes.ts'
import type { PlanComponent, PlanEntries, PlanItem, PlanNode } from '../records.ts'
import type {
  ChangeSet,
  EntryInput,
  EntryRequestBuilders,
  Operation,
  SupplyInput,
  RequestBuilder,
} from './requestBuilders.ts'

/** Builds the requests that change entries of plans with nested entries (a tree). */
export const treeRequestBuilders: EntryRequestBuilders = {
  // Looks the node up again, because the tree may have changed since the entry was opened. Without
  // a `node_uuid`, the entry becomes a new node. Otherwise, its node is updated and then moved if
  // its parent differs.
  save: (entry) => (latestEntries, id) => {
    const node = entry.item?.node_uuid
      ? findNodeInEntries(latestEntries, entry.item.node_uuid)
      : null
    const nodeFields = getNodeFieldsOfEntry(entry, node)
    if (!entry.item?.node_uuid)
      return buildAddNodeChangeSet(latestEntries, id, entry.parentId, nodeFields)
    const { node_uuid, parent_node_uuid, notes } = entry.item
    const { body, ...changes } = nodeFields
    // If the entry's notes were a copy of its body, change the body as well. Otherwise, the text of
    // the body would reappear when the user deletes the notes.
    const wereNotesCopiedFromBody = Boolean(notes) && notes === node?.body
    // For entries that aren't text, `body` is null here. If the body and the old notes are both
    // “Buy oats” and the new notes are “Buy rice”, the body is cleared and only the notes keep a
    // text. If the notes stay the same, the body is left out of the update.
    const shouldChangeBody =
      isTextEntryType(entry.type.type) || (wereNotesCopiedFromBody && notes !== entry.notes)
    const update = {
      type: 'update_node',
      node_id: node_uuid,
      changes: shouldChangeBody ? { ...changes, body } : changes,
    }
    // Only a different parent may cause a move, because moving puts the entry at the end of the
    // level and it would lose its place there. An empty `parent_node_uuid` stands for the top
    // level, like null.
    const hasMoved = (node?.parent_id ?? (parent_node_uuid || null)) !== entry.parentId
    return {
      operations: [
        update,
        ...(hasMoved ? buildMoveToEndOperations(latestEntries, node_uuid, entry.parentId) : []),
      ],
    }
  },
  remove: ({ node_uuid }) => getNodeRemovalRequestBuilder(node_uuid),
  // The schedule is sent with all three parts, so the date and time are repeated from the item.
  moveToWeekday: ({ node_uuid, item_date, item_time }, weekday) =>
    createRequestBuilderForChange('update_node', {
      node_id: node_uuid,
      changes: {
        schedule: { weekday, item_date: item_date || null, item_time: item_time || null },
      },
    }),
  removeComponent: ({ node_uuid }, component_id) =>
    createRequestBuilderForChange('remove_component', { node_id: node_uuid, component_id }),
  // A `source` takes precedence and leads to a copy. Otherwise, `replaceId` decides between
  // updating that component and adding a new one.
  attachComponent(item, { source, replaceId, ...fields }) {
    if (source)
      return () => ({
        method: 'POST',
        path: path`/items/${item.id}/copy-recipe`,
        json: { ...source, ...fields, replace_component_id: replaceId },
      })
    const { node_uuid: node_id } = item
    // The state of reading the web page starts over, even if the component replaces another one:
    // `ready` with a URL, `not_applicable` without.
    const componentFields = {
      type: componentKindOfItem(item),
      ...fields,
      enrichment: { state: fields.url ? 'ready' : 'not_applicable' },
      fields: {},
    }
    if (replaceId)
      return createRequestBuilderForChange('update_component', {
        node_id,
        component_id: replaceId,
        changes: componentFields,
      })
    // Only a new component gets these blank values. An update leaves them out, so it doesn't
    // request a change to them.
    const blank = { overview: '', instructions: '', is_placeholder: false }
    return (_, id) =>
      createChangeSet({
        type: 'add_component',
        node_id,
        component: { id: `c-${id}`, ...blank, ...componentFields },
      })
  },
  // The id passed to the builder becomes the id of the supply. An empty unit or component is sent
  // as null, but a quantity of 0 stays 0.
  addSupply:
    ({ node_uuid }, { name, quantity, unit, component_id }) =>
    (_, id) =>
      createChangeSet({
        type: 'add_supply',
        node_id: node_uuid,
        supply: {
          id,
          name,
          quantity,
          unit: unit || null,
          raw_text: null,
          notes: null,
          component_id: component_id || null,
          shopping_eligible: true,
          fields: {},
        },
      }),
  // The check for a missing supply id runs right here and not in the returned builder, so it
  // throws before there is anything to send.
  changeSupply: ({ node_uuid }, { supply_uuid }, changes) =>
    createRequestBuilderForChange('update_supply', {
      node_id: node_uuid,
      supply_id: requireSupplyId(supply_uuid),
      changes: toSupplyRequestFields(changes),
    }),
  removeSupply: ({ node_uuid }, { supply_uuid }) =>
    createRequestBuilderForChange('remove_supply', {
      node_id: node_uuid,
      supply_id: requireSupplyId(supply_uuid),
    }),
}

export interface SectionInput {
  /** Id of the section to change. Empty to add a new one. */
  id: string
  title: string
  body: string
  /** Default type of new entries in the section. */
  entryType: string
  parentId: string | null
}

export const buildSectionRequest =
  ({ id: node_id, title, body, entryType, parentId }: SectionInput): RequestBuilder =>
  (latestEntries, id) => {
    const sectionFields = { title, body: body || null, role: entryNodeTypeName(entryType, true) }
    // The kind and the null status are set only when the section is added. Later updates send just
    // the title, body and role.
    if (!node_id)
      return buildAddNodeChangeSet(latestEntries, id, parentId, {
        ...EMPTY_NODE,
        ...sectionFields,
        kind: 'section',
        status: null,
      })
    // A section that isn't in the latest tree counts as moved, because its parent is then
    // `undefined`, which differs from null and from any id.
    const hasMoved = findNodeInEntries(latestEntries, node_id)?.parent_id !== parentId
    return {
      operations: [
        { type: 'update_node', node_id, changes: sectionFields },
        ...(hasMoved ? buildMoveToEndOperations(latestEntries, node_id, parentId) : []),
      ],
    }
  }

/**
 * Builds the request that moves an entry or section of a plan, with everything nested inside it.
 */
export const buildMoveRequest =
  (id: string, parentId: string | null): RequestBuilder =>
  (latestEntries) => ({ operations: buildMoveToEndOperations(latestEntries, id, parentId) })

export const getNodeRemovalRequestBuilder = (node_id: string): RequestBuilder =>
  createRequestBuilderForChange('remove_node', { node_id }, { type: 'node_absent', node_id })

export const getEntryStatusRequestBuilder = (
  node_id: string,
  status: 'completed' | 'pending',
): RequestBuilder =>
  createRequestBuilderForChange(
    'set_node_status',
    { node_id, status },
    { type: 'node_status_is', node_id, status },
  )

export const getSuppliesToShoppingRequestBuilder = (nodeId: string): RequestBuilder =>
  createRequestBuilderForChange(
    'spawn_supplies',
    { node_ids: [nodeId] },
    { type: 'supplies_spawned' },
  )

/**
 * Pass the whole level in its new order. Keys depend only on the index, so the first node gets the
 * key for 0 and the second the one for 1, while a node left out would keep a key that is unrelated
 * to the new ones.
 */
export const buildTreeLevelReorder =
  (ids: readonly string[], parent_id: string | null): RequestBuilder =>
  () => ({
    operations: ids.map((id, index) =>
      createMoveOperation({ id, parent_id, position: positionKeyForIndex(index) }),
    ),
  })

/** Builds the request that changes the order of a tree that is displayed as a flat list. */
export const buildTreeReorderFromFlatList =
  (items: readonly PlanItem[]): RequestBuilder =>
  () => ({
    operations: items
      .filter(({ node_uuid }) => node_uuid)
      .map(({ node_uuid: id, parent_node_uuid }, index) =>
        createMoveOperation({
          id,
          parent_id: parent_node_uuid || null,
          position: positionKeyForIndex(index),
        }),
      ),
  })

const createChangeSet = (operation: Operation, ...outcomes: Operation[]): ChangeSet => ({
  operations: [operation],
  ...(outcomes.length > 0 && { outcomes }),
})

/**
 * For changes that need neither the latest entries nor a new id. `fields` must not contain a
 * `type`, because it is spread last and would replace the type of the operation.
 */
const createRequestBuilderForChange =
  (type: string, fields: object, ...outcomes: Operation[]): RequestBuilder =>
  () =>
    createChangeSet({ type, ...fields }, ...outcomes)

/**
 * Shared by all new sections and copied only at the top level, so don't modify the nested objects.
 */
const EMPTY_NODE = { schedule: {}, components: [], fields: {} }

/**
 * `nodeFields` can override the id, parent and position, but not the supplies, resources and
 * source that follow it. Because the id is known in advance, the outcome can name the new node.
 */
function buildAddNodeChangeSet(
  latestEntries: PlanEntries,
  id: string,
  parent_id: string | null,
  nodeFields: object,
): ChangeSet {
  const { position, renumbered } = getPositionAtLevelEnd(latestEntries, parent_id)
  const node = {
    id,
    parent_id,
    position,
    ...nodeFields,
    supplies: [],
    resources: [],
    source: { origin: 'plans_panel' },
  }
  return {
    operations: [...renumbered, { type: 'add_node', node }],
    outcomes: [{ type: 'node_exists', node_id: id }],
  }
}

function buildMoveToEndOperations(
  latestEntries: PlanEntries,
  id: string,
  parent_id: string | null,
): Operation[] {
  // The node may already be on this level, so exclude it from the nodes that it is placed after.
  const { position, renumbered } = getPositionAtLevelEnd(latestEntries, parent_id, id)
  return [...renumbered, createMoveOperation({ id, parent_id, position })]
}

/**
 * Returns the sort key for a node at the end of a level. If there's no space left after the other
 * nodes, also returns operations that give them new sort keys first.
 */
function getPositionAtLevelEnd(
  { view }: PlanEntries,
  parentId: string | null,
  excludedId?: string,
) {
  const level = planLevelChildren(view?.tree ?? [], parentId)
  const { position, renumbered } = nextPlannerPosition(level, excludedId)
  return { position, renumbered: renumbered.map(createMoveOperation) }
}

const createMoveOperation = ({ id, parent_id, position }: Renumbered): Operation => ({
  type: 'move_node',
  node_id: id,
  parent_id,
  position,
})

/**
 * Used for new and existing nodes. `node` is null if there is none yet or it's missing in the
 * latest tree. It provides what the entry input lacks, such as the status and additional fields.
 */
function getNodeFieldsOfEntry(entry: EntryInput, node: PlanNode | null) {
  const { item, type, notes } = entry
  const role = entryNodeTypeName(type.type)
  const isText = isTextEntryType(type.type)
  const componentKind = componentKindOfItem(item ?? { role, components: [] })
  // `kind` is sent only for entries without a node, so an update leaves it alone. The stored
  // `fields` are spread first, which keeps those that aren't edited here. A new note “Buy oats”
  // gets that text as its body and null as its notes, while other types get the reverse.
  return {
    title: entry.title,
    role,
    ...(!item?.node_uuid && { kind: type.type === 'note' ? 'note' : 'item' }),
    status: type.checkable ? getCompletedStatusOrPending(node) : null,
    schedule: {
      weekday: entry.weekday || null,
      item_date: entry.item_date || null,
      item_time: entry.item_time || null,
    },
    components: entry.components.map((component) =>
      toStoredComponent(component, componentKind, item, node),
    ),
    fields: {
      ...node?.fields,
      // The text of a note or log is stored as its body, so don't store it as its notes, too.
      notes: isText ? getNotesThatDifferFromBody(node) : notes || null,
      ...(type.type === 'log_entry' && entry.log && { log: entry.log }),
    },
    body: isText ? notes || null : null,
  }
}

/** Returns the notes of an entry, or null if they only repeat its body. */
function getNotesThatDifferFromBody(node: PlanNode | null) {
  const notes = node?.fields['notes']
  return notes && notes !== node?.body ? notes : null
}

/**
 * Keeps a completed status exactly as stored, so that editing an entry doesn't reopen it.
 */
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
  // A component with a new URL ends up as `ready`, or as `not_applicable` if the URL was removed.
  // With the same URL, a state such as `succeeded` is kept. A new component is compared with an
  // empty URL.
  const enrichment = hasNewUrl ? null : item?.component_enrichment_states[component.id]
  return {
    ...storedComponent,
    ...component,
    type: component.type || componentKind,
    enrichment: enrichment ?? { state: component.url ? 'ready' : 'not_applicable' },
    fields: storedComponent?.fields ?? {},
  }
}

const findNodeInEntries = ({ view }: PlanEntries, id: string) => findPlanNode(view?.tree ?? [], id)

/**
 * Distinguishes unchanged from cleared values: an `undefined` unit is left out, but an empty one
 * is sent as null.
 */
function toSupplyRequestFields({ component_id, unit, ...changes }: Partial<SupplyInput>) {
  return {
    ...changes,
    ...(component_id !== undefined && { component_id: component_id || null }),
    ...(unit !== undefined && { unit: unit || null }),
  }
}

function requireSupplyId(supplyId: string): string {
  if (supplyId) return supplyId
  throw new Error('Canonical supply identity is missing. Reload the plan and try again.')
}
