import type { Tree } from './nodes.ts'
import type { PlanNode } from './treeRecords.ts'

/**
 * Returns the plan's tree with the nodes of one level in the order of `ids`. Nodes that aren't in
 * `ids` come last.
 */
export function reorderPlanSiblings(
  tree: Tree,
  parentId: string | null,
  ids: readonly string[],
): PlanNode[] {
  if (parentId === null) return sortItemsByIdOrder(tree, ids)
  return tree.map((node) => {
    if (node.id === parentId) return { ...node, children: sortItemsByIdOrder(node.children, ids) }
    if (node.children.length === 0) return node
    return { ...node, children: reorderPlanSiblings(node.children, parentId, ids) }
  })
}

/** Sorts items by the order of their ids. Items that aren't in `ids` come last. */
export function sortItemsByIdOrder<Item extends { id: string | number }>(
  items: readonly Item[],
  ids: readonly Item['id'][],
): Item[] {
  const getSortIndex = ({ id }: Item) => (ids.includes(id) ? ids.indexOf(id) : ids.length)
  return items.toSorted((a, b) => getSortIndex(a) - getSortIndex(b))
}

/**
 * Returns the new order of the ids after the user has dragged one entry onto another. Returns null
 * if the order stays the same.
 */
export function getIdOrderAfterDrop<Id>(
  ids: readonly Id[],
  draggedId: Id,
  targetId: Id,
): Id[] | null {
  const [from, to] = [ids.indexOf(draggedId), ids.indexOf(targetId)]
  if (from < 0 || to < 0 || from === to) return null
  return ids.toSpliced(from, 1).toSpliced(to, 0, draggedId)
}
