import type { SortDrop } from '../../../kit/ui/index.ts'
import { getLevelOrderRequestBuilder } from '../changes/nodeRequests.ts'
import { getIdOrderAfterDrop, reorderPlanSiblings, sortItemsByIdOrder } from '../entryOrder.ts'
import { findPlanNode, planLevelChildren, changeTreeOfEntries, getPlanNodeName } from '../nodes.ts'
import { getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'
import { getItemOrderRequestBuilder } from '../changes/getEntryRequestBuilders.ts'

/**
 * Saves the new order after the user has dragged a section or an entry to another position among
 * its siblings.
 */
export async function reorderPlanTree(
  openedPlan: OpenedPlan,
  { id, targetId, isSibling }: SortDrop,
  toast: (text: string) => void,
) {
  if (!isSibling)
    throw new Error(
      'Drag reorder stays within the current section. Use Edit to move an item or section to a different parent.',
    )
  const { entries, sendChange } = openedPlan
  const tree = getPlanTree(openedPlan)
  // The ids of a `SortDrop` can be texts or numbers. In a tree, they are texts.
  const node = findPlanNode(tree, String(id))
  if (!node) return
  const { parent_id: parentId } = node
  const siblingIds = planLevelChildren(tree, parentId).map((sibling) => sibling.id)
  const newOrder = getIdOrderAfterDrop(siblingIds, node.id, String(targetId))
  if (!newOrder) return
  await entries.changeOptimistically({
    update: (current) =>
      changeTreeOfEntries(current, (nodes) => reorderPlanSiblings(nodes, parentId, newOrder)),
    save: () =>
      sendChange({
        retryKey: ['reorder nodes', newOrder],
        buildRequest: getLevelOrderRequestBuilder(newOrder, parentId),
        errorMessage: 'Failed to reorder the plan structure.',
      }),
  })
  toast(`Reordered ${node.kind === 'section' ? 'section' : 'item'} “${getPlanNodeName(node)}”.`)
}

/** Saves the new order of entries that are displayed as a flat list, as in legacy plans. */
export async function reorderFlatPlan(
  { plan, entries, sendChange }: OpenedPlan,
  { id, targetId }: SortDrop,
) {
  const items = entries.data?.items ?? []
  // Unlike in a tree, the ids of a flat list are numbers.
  const itemIds = items.map((item) => item.id)
  const newOrder = getIdOrderAfterDrop(itemIds, Number(id), Number(targetId))
  if (!newOrder) return
  await entries.changeOptimistically({
    update: (current) => ({ ...current, items: sortItemsByIdOrder(current.items, newOrder) }),
    save: () =>
      sendChange({
        retryKey: ['reorder items', newOrder],
        buildRequest: getItemOrderRequestBuilder(plan, sortItemsByIdOrder(items, newOrder)),
        errorMessage: 'Failed to reorder items',
      }),
  })
}
