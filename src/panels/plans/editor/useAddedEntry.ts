import { useRef } from 'react'
import type { PlanItem } from '../records.ts'
import type { OpenPlan } from '../useOpenedPlan.ts'

interface AddedEntry {
  /** Id of the entry in the plan's tree. */
  nodeId: string
  title: string
  /** Ids of the items that were in the plan before. */
  previousItemIds: ReadonlySet<number>
}

/**
 * Remembers the entry that a form has added to the plan, so that the next save can update it. The
 * response to the request doesn't contain the entry, so it has to be found in the reloaded plan.
 */
export function useAddedEntry(entries: OpenPlan['entries']) {
  const addedEntry = useRef<AddedEntry | null>(null)
  return {
    hasAdded: () => addedEntry.current !== null,

    remember(entry: AddedEntry) {
      addedEntry.current = entry
    },

    /** Returns the item of the added entry. Reloads the entries if they don't contain it yet. */
    async findItem(): Promise<PlanItem | null> {
      const { current: added } = addedEntry
      if (!added) return null
      const findLoadedItem = async () =>
        (await entries.current()).items.find((item) => isAddedItem(item, added))
      const loadedItem = await findLoadedItem()
      if (loadedItem) return loadedItem
      await entries.reload()
      return (await findLoadedItem()) ?? null
    },
  }
}

/** Items of older plans have no `node_uuid`, so the new one is recognized by its title. */
const isAddedItem = ({ id, node_uuid, title }: PlanItem, added: AddedEntry): boolean =>
  node_uuid ? node_uuid === added.nodeId : !added.previousItemIds.has(id) && title === added.title
