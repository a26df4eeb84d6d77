import { findPlanNode } from '../nodes.ts'
import { getPlanTree, type OpenedPlan } from '../useOpenedPlan.ts'
import { getEntryComponents } from './entryComponents.ts'
import type { OpenedEntry } from './entryDraft.ts'

export type LatestEntryData = ReturnType<typeof getLatestEntryData>

/**
 * Returns the latest data of the entry that is open in the editor: its `item` in the plan's list of
 * entries, and its `node` in the plan's tree. A new entry has neither, and entries of legacy plans
 * have no node.
 */
export function getLatestEntryData(openedPlan: OpenedPlan, entry: OpenedEntry) {
  const { entries, resources } = openedPlan
  // The opened item may be outdated, because supplies and files can be added while the editor is
  // open.
  const item = entries.data?.items.find(({ id }) => id === entry.item?.id) ?? entry.item
  if (!item) return { item: null, node: null, storedComponents: [], attachments: undefined }
  const node = item.node_uuid ? findPlanNode(getPlanTree(openedPlan), item.node_uuid) : null
  // The service stores attachments by node id or, for entries without a node, by item id.
  const attachmentsKey = item.node_uuid || `item:${item.id}`
  return {
    item,
    node,
    storedComponents: getEntryComponents(item, node),
    attachments: resources.data?.node_resources[attachmentsKey],
  }
}
