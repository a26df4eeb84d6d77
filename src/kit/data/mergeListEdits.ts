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
  /** Returns the merged item, or an empty array if it was removed. */
  const mergeItem = (key: string): Item[] => {
    const originalItem = originalItems.get(key)
    const ownItem = ownItems.get(key)
    const latestItem = latestItems.get(key)
    // Without an own item, either this user has removed it or the other user has added it.
    if (!ownItem) return originalItem || !latestItem ? [] : [latestItem]
    const isChanged =
      !originalItem || !sameJsonContent(getContent(ownItem), getContent(originalItem))
    // If the other user has removed the item, only keep it if this user has added or changed it.
    if (!latestItem) return isChanged ? [ownItem] : []
    return [isChanged ? { ...ownItem, id: latestItem.id } : latestItem]
  }
  const isInOriginalAndOwnItems = (key: string) => originalItems.has(key) && ownItems.has(key)
  const isReordered = !sameJsonContent(
    [...ownItems.keys()].filter(isInOriginalAndOwnItems),
    [...originalItems.keys()].filter(isInOriginalAndOwnItems),
  )
  const keys = isReordered
    ? mergeKeyOrder(ownItems, latestItems)
    : mergeKeyOrder(latestItems, ownItems)
  return keys.flatMap(mergeItem)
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
