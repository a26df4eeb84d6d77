import type { Loaded } from '../../../kit/data/index.ts'
import { groupItemsByScopeAndList, type ListGroup } from '../listGroups.ts'
import { searchItems, type ShoppingLists, type StatusView, type SupplyItem } from '../supplies.ts'
import type { SupplyItemActions } from '../useSupplyItemActions.ts'
import { useRenderedLists } from './useRenderedLists.ts'

interface DisplayedListsOptions {
  items: Loaded<SupplyItem[]>
  lists: Loaded<ShoppingLists>
  /** The selected tab. */
  status: StatusView
  search: string
  itemActions: SupplyItemActions
}

const NO_LISTS = { team: [], personal: [] }

export type DisplayedList = ReturnType<typeof useDisplayedLists>['team']['lists'][number]

/** Searches the loaded items and groups them by shopping list. Long lists are rendered in steps. */
export function useDisplayedLists(options: DisplayedListsOptions) {
  const { items, lists, status, search, itemActions } = options
  /** Returns whether the item's row is already hidden, although the item is still in the data. */
  const isBeingRemoved = ({ id }: SupplyItem) =>
    // Except for the tab "All", an item leaves its tab when its status changes.
    itemActions.isDeleting(id) || (status !== 'all' && itemActions.isAdvancingStatus(id))
  const hasVisibleItems = (list: ListGroup) => !list.items.every(isBeingRemoved)

  const foundItems = searchItems(items.data ?? [], search)
  const { team: teamLists, personal: personalLists } = groupItemsByScopeAndList(
    foundItems,
    lists.data ?? NO_LISTS,
    isBeingRemoved,
  )
  const { isSolo = false, hasSharedLists = false } = lists.data ?? {}
  const showsTeamInventory = !isSolo && (hasSharedLists || teamLists.length > 0)
  const { renderedLists, hasRenderedAllTeamLists, rowLoader } = useRenderedLists({
    teamLists: showsTeamInventory ? teamLists : [],
    personalLists,
    resetKey: JSON.stringify([status, search]),
  })
  const getListsOfScope = (scope: ListGroup['scope']) =>
    renderedLists
      .filter(({ list }) => list.scope === scope)
      .map((renderedList) => ({
        ...renderedList,
        hasVisibleItems: hasVisibleItems(renderedList.list),
      }))
  return {
    /** Number of items that match the search. */
    foundCount: foundItems.length,
    hasNoLists: !showsTeamInventory && personalLists.length === 0,
    /** `hasVisibleItems` is false if there are no items, or if the last one is being removed. */
    team: {
      isShown: showsTeamInventory,
      hasVisibleItems: teamLists.some(hasVisibleItems),
      lists: getListsOfScope('team'),
    },
    /** The user's own lists. They are below the team's, and only rendered after all of those. */
    personal: {
      canRender: hasRenderedAllTeamLists,
      hasLists: personalLists.length > 0,
      lists: getListsOfScope('personal'),
    },
    /** Adds more items to `lists` while the user scrolls. Pass this to `LoadMoreAtListEnd`. */
    rowLoader,
  }
}
