import { nextPlannerPosition, positionKeyForIndex, type NodePosition } from '../entryOrder.ts'
import { entryNodeTypeName } from '../kinds.ts'
import { findPlanNode, planLevelChildren } from '../nodes.ts'
import type { PlanEntries, PlanItem } from '../records.ts'
import type { ChangeSet, Operation, RequestBuilder } from './requestBuilders.ts'

// Requests for the nodes of a plan's tree, which are its sections and entries.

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
      return buildNodeUpdate(latestEntries, id, sectionFields, {
        from: findNodeInEntries(latestEntries, id)?.parent_id,
        to: parentId,
      })
    return buildNodeAddition(latestEntries, newId, parentId, {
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
  (latestEntries) => ({ operations: buildMoveToLevelEnd(latestEntries, id, parentId) })

export const getNodeRemovalRequestBuilder = (node_id: string): RequestBuilder =>
  getOperationRequestBuilder({ type: 'remove_node', node_id }, { type: 'node_absent', node_id })

export const getStatusRequestBuilder = (
  node_id: string,
  status: 'completed' | 'pending',
): RequestBuilder =>
  getOperationRequestBuilder(
    { type: 'set_node_status', node_id, status },
    { type: 'node_status_is', node_id, status },
  )

export const getSuppliesToShoppingRequestBuilder = (nodeId: string): RequestBuilder =>
  getOperationRequestBuilder(
    { type: 'spawn_supplies', node_ids: [nodeId] },
    { type: 'supplies_spawned' },
  )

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

/** For requests with a single operation, which doesn't depend on the latest entries. */
export const getOperationRequestBuilder =
  (operation: Operation, expectedOutcome?: Operation): RequestBuilder =>
  () => ({
    operations: [operation],
    ...(expectedOutcome && { outcomes: [expectedOutcome] }),
  })

export function buildNodeAddition(
  latestEntries: PlanEntries,
  newId: string,
  parent_id: string | null,
  nodeFields: object,
): ChangeSet {
  const { position, renumbering } = getPositionAtLevelEnd(latestEntries, parent_id)
  const node = {
    id: newId,
    parent_id,
    position,
    ...nodeFields,
    supplies: [],
    resources: [],
    source: { origin: 'plans_panel' },
  }
  return {
    operations: [...renumbering, { type: 'add_node', node }],
    outcomes: [{ type: 'node_exists', node_id: newId }],
  }
}

/** Changes a node and, if it gets a new parent, moves it to the end of the new level. */
export const buildNodeUpdate = (
  latestEntries: PlanEntries,
  node_id: string,
  changes: object,
  parentId: { from: string | null | undefined; to: string | null },
): ChangeSet => ({
  operations: [
    { type: 'update_node', node_id, changes },
    ...(parentId.from === parentId.to
      ? []
      : buildMoveToLevelEnd(latestEntries, node_id, parentId.to)),
  ],
})

function buildMoveToLevelEnd(
  latestEntries: PlanEntries,
  id: string,
  parent_id: string | null,
): Operation[] {
  const { position, renumbering } = getPositionAtLevelEnd(latestEntries, parent_id, id)
  return [...renumbering, createMoveOperation({ id, parent_id, position })]
}

/**
 * Returns the sort key for a node at the end of a level. If there's no space left after the other
 * nodes, `renumbering` contains operations that first give them new sort keys.
 */
function getPositionAtLevelEnd(
  { view }: PlanEntries,
  parentId: string | null,
  excludedId?: string,
) {
  const level = planLevelChildren(view?.tree ?? [], parentId)
  const { position, renumbered } = nextPlannerPosition(level, excludedId)
  return { position, renumbering: renumbered.map(createMoveOperation) }
}

const createMoveOperation = ({ id, parent_id, position }: NodePosition): Operation => ({
  type: 'move_node',
  node_id: id,
  parent_id,
  position,
})

export const findNodeInEntries = ({ view }: PlanEntries, id: string) =>
  findPlanNode(view?.tree ?? [], id)
