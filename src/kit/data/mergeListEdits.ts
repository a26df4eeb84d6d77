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
  const [originalItems, ownItems, latestItems] = [
    indexByKey(before),
    indexByKey(mine),
    indexByKey(latest),
  ]
  const mergeItem = (key: string): Item[] => {
    const [originalItem, ownItem, latestItem] = [
      originalItems.get(key),
      ownItems.get(key),
      latestItems.get(key),
    ]
    if (!ownItem) return originalItem || !latestItem ? [] : [latestItem]
    const isChanged =
      !originalItem || !sameJsonContent(getContent(ownItem), getContent(originalItem))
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
  let last = -1
  for (const key of other.keys()) {
    const index = keys.indexOf(key)
    if (index < 0) keys.splice(last + 1, 0, key)
    last = index < 0 ? last + 1 : index
  }
  return keys
}
