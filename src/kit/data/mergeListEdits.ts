import { sameJsonContent } from '../../lib/sameJsonContent.ts'

interface MergeOptions<Item> {
  /** Identifies an item, even after it was changed. */
  getKey: (item: Item) => string
  /** The content to compare. Moving an item doesn't count as a change. */
  getContent?: (item: Item) => unknown
}

/**
 * Merges the changes of two users to an ordered list: first each item, then the order. `before` is
 * the list that this user began with.
 */
export function mergeListEdits<Item extends { id: unknown }>(
  before: readonly Item[],
  mine: readonly Item[],
  latest: readonly Item[],
  { getKey, getContent = (item) => item }: MergeOptions<Item>,
): Item[] {
  const indexByKey = (items: readonly Item[]) => new Map(items.map((item) => [getKey(item), item]))
  const originalItems = indexByKey(before)
  const ownItems = indexByKey(mine)
  const latestItems = indexByKey(latest)
  /** Returns undefined if the item was removed. */
  const mergeItem = (key: string): Item | undefined => {
    const originalItem = originalItems.get(key)
    const ownItem = ownItems.get(key)
    const latestItem = latestItems.get(key)
    if (!ownItem) {
      const hasUserRemovedItem = originalItem !== undefined
      return hasUserRemovedItem ? undefined : latestItem
    }
    const hasUserChangedItem =
      !originalItem || !sameJsonContent(getContent(ownItem), getContent(originalItem))
    // Keep an item that the other user has removed if this user has added or changed it.
    if (!latestItem) return hasUserChangedItem ? ownItem : undefined
    // The same item can have a new id, because `getKey` may ignore the id.
    return hasUserChangedItem ? { ...ownItem, id: latestItem.id } : latestItem
  }
  const isInOriginalAndOwnItems = (key: string) => originalItems.has(key) && ownItems.has(key)
  const hasUserReordered = !sameJsonContent(
    [...ownItems.keys()].filter(isInOriginalAndOwnItems),
    [...originalItems.keys()].filter(isInOriginalAndOwnItems),
  )
  const keys = hasUserReordered
    ? mergeKeyOrder(ownItems, latestItems)
    : mergeKeyOrder(latestItems, ownItems)
  return keys.map(mergeItem).filter((item) => item !== undefined)
}

type ItemsByKey = ReadonlyMap<string, unknown>

/**
 * Returns the keys of `first` and inserts those that only `other` has, each after the key that
 * precedes it in `other`.
 */
function mergeKeyOrder(first: ItemsByKey, other: ItemsByKey): string[] {
  const keys = [...first.keys()]
  let previousIndex = -1
  for (const key of other.keys()) {
    const index = keys.indexOf(key)
    if (index < 0) keys.splice(previousIndex + 1, 0, key)
    previousIndex = index < 0 ? previousIndex + 1 : index
  }
  return keys
}
