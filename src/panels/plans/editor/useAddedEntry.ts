import { useRef } from 'react'
import type { PlanItem } from '../entryRecords.ts'
import type { OpenedPlan } from '../useOpenedPlan.ts'

/** What identifies an entry that was just added to a plan. */
interface AddedEntry {
  /** Id of the entry in the plan's tree. */
  nodeId: string
  title: string
  /** Ids of the items that were in the plan before. */
  previousItemIds: ReadonlySet<number>
}

export const RELOAD_FAILED =
  'The plan changed, but could not be refreshed. Your draft is still here. Check your connection and try Save again.'

/**
 * Remembers the entry that a form has added, and finds its item. The response to the request doesn't
 * contain it, so it has to be found in the plan's entries.
 */
export function useAddedEntry(entries: OpenedPlan['entries']) {
  const addedEntry = useRef<AddedEntry | null>(null)

  /** Reloads the entries if they don't contain the item yet. */
  async function findItem(entry: AddedEntry): Promise<PlanItem | null> {
    const findLoadedItem = async () => {
      const { items } = await entries.waitForData()
      return items.find((item) => isItemOfAddedEntry(item, entry))
    }
    const loadedItem = await findLoadedItem()
    if (loadedItem) return loadedItem
    await entries.reload()
    return (await findLoadedItem()) ?? null
  }

  return {
    /** Returns null if the item couldn't be loaded. */
    rememberAndFindItem(newEntry: AddedEntry): Promise<PlanItem | null> {
      addedEntry.current = newEntry
      return findItem(newEntry)
    },
    /** Returns null if the form hasn't added an entry yet. Throws if the item can't be loaded. */
    async findItemIfAdded(): Promise<PlanItem | null> {
      if (!addedEntry.current) return null
      const item = await findItem(addedEntry.current)
      if (item) return item
      // Without its item, the next save would add the entry again.
      throw new Error(RELOAD_FAILED)
    },
  }
}

/** Items of legacy plans have no `node_uuid`, so the new one is recognized by its title. */
function isItemOfAddedEntry({ id, node_uuid, title }: PlanItem, addedEntry: AddedEntry): boolean {
  if (node_uuid) return node_uuid === addedEntry.nodeId
  return !addedEntry.previousItemIds.has(id) && title === addedEntry.title
}
