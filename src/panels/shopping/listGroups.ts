import { GENERAL_LIST } from './options.ts'
import {
  getShoppingListName,
  type Scope,
  type ShoppingList,
  type ShoppingLists,
  type SupplyItem,
} from './supplies.ts'

/** A shopping list with its items, as the panel displays it. */
export interface ListGroup {
  /**
   * Unique key of the group. Includes the scope, because a team list and a personal list can have
   * the same name.
   */
  key: string
  scope: Scope
  name: string
  items: SupplyItem[]
  /** The saved list with this name, if there is one. */
  list: ShoppingList | undefined
}

/**
 * Groups items by scope and list. "General" comes after the other lists, and empty lists come last.
 * A list counts as empty as soon as its last item is being removed. For example, if "Garden" is empty
 * and the last item of "Nails" is being removed, the order is: Paint, General, Garden, Nails.
 */
export function groupItemsByScopeAndList(
  items: readonly SupplyItem[],
  lists: Pick<ShoppingLists, 'team' | 'personal'>,
  isBeingRemoved: (item: SupplyItem) => boolean = () => false,
): Record<Scope, ListGroup[]> {
  const groupItemsOfScope = (scope: Scope): ListGroup[] => {
    const itemsByList = groupItemsByListName(
      items.filter((item) => (item.scope || 'team') === scope),
    )
    const namesWithItems = [...itemsByList.keys()].toSorted(compareListNames)
    const isBeingEmptied = (name: string) => itemsByList.get(name)?.every(isBeingRemoved)
    // If a name occurs several times, its first position counts.
    const names = new Set([
      ...namesWithItems.filter((name) => !isBeingEmptied(name)),
      // Personal lists are always included, even without items.
      ...(scope === 'personal' ? lists.personal.map(({ name }) => name) : []),
      ...namesWithItems.filter(isBeingEmptied),
    ])
    return Array.from(names, (name) => {
      const list = lists[scope].find((each) => each.name.toLowerCase() === name.toLowerCase())
      return {
        key: getGroupKey(scope, name, list),
        scope,
        name,
        items: itemsByList.get(name) ?? [],
        list,
      }
    })
  }
  return { team: groupItemsOfScope('team'), personal: groupItemsOfScope('personal') }
}

/**
 * Returns a key that contains the id of the saved list, so that it stays the same when the list is
 * renamed. Items in "Paint" and "paint" belong to one saved list, but form two groups. The one
 * whose name isn't exactly that of the list gets a key with its own name.
 */
const getGroupKey = (scope: Scope, name: string, list: ShoppingList | undefined): string =>
  list?.name === name ? `${scope} list ${list.id}` : `${scope}::${name}`

function groupItemsByListName(items: readonly SupplyItem[]): Map<string, SupplyItem[]> {
  const itemsByList = new Map<string, SupplyItem[]>()
  for (const item of items) {
    const listName = getShoppingListName(item)
    const listItems = itemsByList.get(listName)
    if (listItems) listItems.push(item)
    else itemsByList.set(listName, [item])
  }
  return itemsByList
}

/** Sorts names alphabetically, with "General" at the end. */
const compareListNames = (a: string, b: string) =>
  Number(a === GENERAL_LIST) - Number(b === GENERAL_LIST) || a.localeCompare(b)
