import { entryNodeTypeName } from '../kinds.ts'
import type { PlanItem } from '../entryRecords.ts'
import { positionKeyForIndex } from '../positionKeys.ts'
import {
  createMoveOperation,
  createMoveToLevelEnd,
  createNodeAddition,
  createNodeUpdate,
  findNodeInEntries,
} from './nodeChangeSets.ts'
import type { RequestBuilder } from './requestBuilders.ts'

// Requests for the nodes of a plan's tree, which are its sections and entries. Each function returns
// a `RequestBuilder`, which is called with the latest entries just before the request is sent.

export interface SectionInput {
  /** Id of the section to change. Empty to add a new one. */
  id: string
  title: string
  body: string
  /** Default type of new entries in the section. */
  entryType: string
  parentId: string | null
}

export const getSectionRequestBuilder =
  ({ id, title, body, entryType, parentId }: SectionInput): RequestBuilder =>
  (latestEntries, newId) => {
    const sectionFields = {
      title,
      body: body || null,
      role: entryNodeTypeName(entryType, { isGroup: true }),
    }
    if (id)
      return createNodeUpdate(latestEntries, id, sectionFields, {
        from: findNodeInEntries(latestEntries, id)?.parent_id,
        to: parentId,
      })
    return createNodeAddition(latestEntries, newId, parentId, {
      ...sectionFields,
      kind: 'section',
      status: null,
      schedule: {},
      components: [],
      fields: {},
    })
  }

/** Moves a node, with everything nested inside it, to the end of another level. */
export const getMoveRequestBuilder =
  (id: string, parentId: string | null): RequestBuilder =>
  (latestEntries) => ({ operations: createMoveToLevelEnd(latestEntries, id, parentId) })

export const getNodeRemovalRequestBuilder =
  (node_id: string): RequestBuilder =>
  () => ({
    operations: [{ type: 'remove_node', node_id }],
    outcomes: [{ type: 'node_absent', node_id }],
  })

export const getStatusRequestBuilder =
  (node_id: string, status: 'completed' | 'pending'): RequestBuilder =>
  () => ({
    operations: [{ type: 'set_node_status', node_id, status }],
    outcomes: [{ type: 'node_status_is', node_id, status }],
  })

export const getSuppliesToShoppingRequestBuilder =
  (nodeId: string): RequestBuilder =>
  () => ({
    operations: [{ type: 'spawn_supplies', node_ids: [nodeId] }],
    outcomes: [{ type: 'supplies_spawned' }],
  })

/** Saves the order of the nodes on one level of the tree. */
export const getLevelOrderRequestBuilder =
  (ids: readonly string[], parent_id: string | null): RequestBuilder =>
  () => ({
    operations: ids.map((id, index) =>
      createMoveOperation({ id, parent_id, position: positionKeyForIndex(index) }),
    ),
  })

/** Saves the order of all entries of a tree that is displayed as a flat list. */
export const getTreeOrderRequestBuilder =
  (items: readonly PlanItem[]): RequestBuilder =>
  () => ({
    operations: items
      .filter(({ node_uuid }) => node_uuid)
      .map(({ node_uuid, parent_node_uuid }, index) =>
        createMoveOperation({
          id: node_uuid,
          parent_id: parent_node_uuid || null,
          position: positionKeyForIndex(index),
        }),
      ),
  })
