import type { PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'

/** What identifies an entry that was just added to a plan. */
export interface AddedEntry {
  /** Id of the entry in the plan's tree. */
  nodeId: string
  title: string
  /** Ids of the items that were in the plan before. */
  previousItemIds: ReadonlySet<number>
}

/**
 * Returns the item of an entry that was added. The response to the request doesn't contain it, so
 * look for it in the plan's entries, and reload them if necessary.
 */
export async function findAddedItem(
  entries: OpenedPlan['entries'],
  addedEntry: AddedEntry,
): Promise<PlanItem | null> {
  const findLoadedItem = async () => {
    const { items } = await entries.waitForData()
    return items.find((item) => isItemOfAddedEntry(item, addedEntry))
  }
  const loadedItem = await findLoadedItem()
  if (loadedItem) return loadedItem
  await entries.reload()
  return (await findLoadedItem()) ?? null
}

/** Items of legacy plans have no `node_uuid`, so the new one is recognized by its title. */
function isItemOfAddedEntry({ id, node_uuid, title }: PlanItem, addedEntry: AddedEntry): boolean {
  if (node_uuid) return node_uuid === addedEntry.nodeId
  return !addedEntry.previousItemIds.has(id) && title === addedEntry.title
}
