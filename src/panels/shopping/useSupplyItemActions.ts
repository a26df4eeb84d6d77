import { reloadAndFindItem, useActionRunner, type Loaded } from '../../kit/data/index.ts'
import { confirmAction } from '../../kit/ui/index.ts'
import { getSupplyStatusDisplay } from './options.ts'
import {
  deleteSupplyItem,
  updateSupplyItem,
  type Id,
  type StatusView,
  type SupplyItem,
} from './supplies.ts'

interface SupplyItemActionsOptions {
  items: Loaded<SupplyItem[]>
  selectedTab: StatusView
  reloadAll: () => Promise<void>
  onDeleted: () => void
}

export type SupplyItemActions = ReturnType<typeof useSupplyItemActions>

export function useSupplyItemActions(options: SupplyItemActionsOptions) {
  const { items, selectedTab, reloadAll, onDeleted } = options
  const actionRunner = useActionRunner()

  const advanceStatusIfUnchanged = async ({ id, status: shownStatus }: SupplyItem) => {
    // Someone else may have changed the item. One that was already received must not go back to
    // "ordered".
    const latestItem = await reloadAndFindItem(
      items,
      (latestItems) => latestItems.find((item) => item.id === id),
      selectedTab === 'all' ? undefined : ITEM_NOT_FOUND,
    )
    if (latestItem.status === shownStatus)
      await updateSupplyItem(id, { status: getSupplyStatusDisplay(shownStatus).next })
    await reloadAll()
  }
  const deleteItem = async ({ id }: SupplyItem) => {
    await deleteSupplyItem(id)
    onDeleted()
    await reloadAll()
  }

  return {
    actionRunner,
    /** Sets the next status: "ordered" and, for an ordered item, "received". */
    advanceStatus: (item: SupplyItem) =>
      void actionRunner.run(`advance ${item.id}`, item.title, () => advanceStatusIfUnchanged(item)),
    isAdvancingStatus: (id: Id) => actionRunner.isBusy(`advance ${id}`),
    confirmAndDelete(item: SupplyItem) {
      if (!confirmAction('Remove this item from the supply list?')) return
      void actionRunner.run(`delete ${item.id}`, item.title, () => deleteItem(item))
    },
    isDeleting: (id: Id) => actionRunner.isBusy(`delete ${id}`),
  }
}

/**
 * Message if a supply item is no longer in the selected tab, because its status was changed
 * elsewhere. The user should check the new status, because someone else may already have ordered
 * the item.
 */
const ITEM_NOT_FOUND =
  'This item was updated or removed somewhere else. Choose “All” to see its status.'
