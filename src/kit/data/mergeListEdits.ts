import { sameJsonContent } from '../../lib/sameJsonContent.ts'

interface MergeOptions<Item> {
  /** Identifies an item, even after it was changed. */
  getKey: (item: Item) => string
  /** The content to compare. Moving an item doesn't count as a change. */
  getContent?: (item: Item) => unknown
}

/**
 * Merges this user's edits of an ordered list with the changes that others have saved in the
 * meantime. For example, the user has added "new" and removed "c", and someone else has added "d":
 *
 *     original  a b c      before the edits
 *     edited    a new b    after the edits
 *     latest    a b c d    as stored now
 *     result    a new b d
 */
export function mergeListEdits<Item extends { id: unknown }>(
  original: readonly Item[],
  edited: readonly Item[],
  latest: readonly Item[],
  { getKey, getContent = (item) => item }: MergeOptions<Item>,
): Item[] {
  const indexByKey = (items: readonly Item[]) => new Map(items.map((item) => [getKey(item), item]))
  const originalItems = indexByKey(original)
  const editedItems = indexByKey(edited)
  const latestItems = indexByKey(latest)

  function hasUserChangedItem(originalItem: Item | undefined, editedItem: Item | undefined) {
    if (!originalItem || !editedItem) return originalItem !== editedItem
    return !sameJsonContent(getContent(originalItem), getContent(editedItem))
  }

  /**
   * Returns the user's version of an item if they have added, changed or removed it, even if someone
   * else has removed it. Otherwise, returns the latest one. A removed item is undefined.
   */
  function mergeItem(key: string): Item | undefined {
    const editedItem = editedItems.get(key)
    const latestItem = latestItems.get(key)
    if (!hasUserChangedItem(originalItems.get(key), editedItem)) return latestItem
    // The same item can have a new id, because `getKey` may ignore the id.
    return editedItem && latestItem ? { ...editedItem, id: latestItem.id } : editedItem
  }

  const hasUserMovedItems = !hasSameOrder(originalItems, editedItems)
  const keys = hasUserMovedItems
    ? insertMissingKeys(editedItems, latestItems)
    : insertMissingKeys(latestItems, editedItems)
  // The keys include those of removed items, for which `mergeItem` returns undefined.
  return keys.map(mergeItem).filter((item) => item !== undefined)
}

type ItemsByKey = ReadonlyMap<string, unknown>

/** Returns whether the items that both lists contain are in the same order. */
function hasSameOrder(one: ItemsByKey, other: ItemsByKey): boolean {
  const sharedKeys = [...one.keys()].filter((key) => other.has(key))
  const sharedKeysOfOther = [...other.keys()].filter((key) => one.has(key))
  return sameJsonContent(sharedKeys, sharedKeysOfOther)
}

/**
 * Returns the keys of `items`, and inserts those that only `otherItems` has. Each is inserted after
 * the key that precedes it in `otherItems`: "a b c" and "a new b" become "a new b c".
 */
function insertMissingKeys(items: ItemsByKey, otherItems: ItemsByKey): string[] {
  const keys = [...items.keys()]
  let nextIndex = 0
  for (const key of otherItems.keys()) {
    if (!items.has(key)) keys.splice(nextIndex, 0, key)
    nextIndex = keys.indexOf(key) + 1
  }
  return keys
}
