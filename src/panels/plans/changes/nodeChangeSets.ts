import { findPlanNode, planLevelChildren } from '../nodes.ts'
import type { PlanEntries } from '../entryRecords.ts'
import { nextPlannerPosition, type NodePosition } from '../positionKeys.ts'
import type { ChangeSet, Operation } from './requestBuilders.ts'

// Operations that add, change and move the nodes of a plan's tree, which are its sections and
// entries. Positions depend on the other nodes, so these functions need the latest entries.

/** Adds a node at the end of a level. */
export function createNodeAddition(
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
export function createNodeUpdate(
  latestEntries: PlanEntries,
  node_id: string,
  changes: object,
  parentChange: { from: string | null | undefined; to: string | null },
): ChangeSet {
  const update = { type: 'update_node', node_id, changes }
  if (parentChange.from === parentChange.to) return { operations: [update] }
  return { operations: [update, ...createMoveToLevelEnd(latestEntries, node_id, parentChange.to)] }
}

export function createMoveToLevelEnd(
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

export const createMoveOperation = ({ id, parent_id, position }: NodePosition): Operation => ({
  type: 'move_node',
  node_id: id,
  parent_id,
  position,
})

export const findNodeInEntries = ({ view }: PlanEntries, id: string) =>
  findPlanNode(view?.tree ?? [], id)
