import type { SortDrop } from '../../../kit/ui/index.ts'
import {
  findPlanNode,
  getIdOrderAfterDrop,
  planLevelChildren,
  reorderPlanSiblings,
  sortItemsByIdOrder,
  updateTree,
} from '../nodes.ts'
import { getPlanTree, type OpenPlan } from '../useOpenedPlan.ts'
import { buildReorderByItems, buildSiblingReorder } from '../writes/canonical.ts'
import { getItemReorderRequestBuilder } from '../writes/legacy.ts'

/**
 * Saves the new order after the user has dragged a section or an entry to another position among
 * its siblings.
 */
export async function reorderPlanTree(
  openedPlan: OpenPlan,
  { id, targetId, isSibling }: SortDrop,
  toast: (text: string) => void,
) {
  if (!isSibling)
    throw new Error(
      'Drag reorder stays within the current section. Use Edit to move an item or section to a different parent.',
    )
  const { entries, send } = openedPlan
  const tree = getPlanTree(openedPlan)
  const node = findPlanNode(tree, String(id))
  const siblings = planLevelChildren(tree, node?.parent_id ?? null)
  const ids = getIdOrderAfterDrop(
    siblings.map((sibling) => sibling.id),
    String(id),
    String(targetId),
  )
  if (!node || !ids) return
  await entries.changeOptimistically(
    () =>
      send({
        sets: ['order', ids],
        buildRequest: buildSiblingReorder(ids, node.parent_id),
        errorMessage: 'Failed to reorder the plan structure.',
      }),
    (current) => updateTree(current, (nodes) => reorderPlanSiblings(nodes, node.parent_id, ids)),
  )
  toast(`Reordered ${node.kind === 'section' ? 'section' : 'item'} “${node.title || node.body}”.`)
}

/** Saves the new order of an older plan, which has no sections or nested entries. */
export async function reorderFlatPlan(
  { plan, entries, send }: OpenPlan,
  { id, targetId }: SortDrop,
) {
  const items = entries.data?.items ?? []
  const ids = getIdOrderAfterDrop(
    items.map((item) => item.id),
    Number(id),
    Number(targetId),
  )
  if (!ids) return
  await entries.changeOptimistically(
    () =>
      send({
        sets: ['order', ids],
        buildRequest:
          plan.structure_mode === 'canonical_v2'
            ? buildReorderByItems(sortItemsByIdOrder(items, ids))
            : getItemReorderRequestBuilder(ids),
        errorMessage: 'Failed to reorder items',
      }),
    (current) => ({ ...current, items: sortItemsByIdOrder(current.items, ids) }),
  )
}
