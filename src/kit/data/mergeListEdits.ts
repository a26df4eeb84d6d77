import { sameJsonContent } from '../../lib/sameJsonContent.ts'

interface MergeOptions<Item> {
  /** Identifies an item, even after it was changed. */
  getKey: (item: Item) => string
  /** The content to compare. Moving an item doesn't count as a change. */
  getContent?: (item: Item) => unknown
}

/**
 * Merges this user's edits of an ordered list with the changes that others have saved in the
 * meantime. `original` is the list before the edits, `edited` the list after them, and `latest` the
 * list as it is stored now.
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

  /** Returns undefined if the item was removed. */
  function mergeItem(key: string): Item | undefined {
    const originalItem = originalItems.get(key)
    const editedItem = editedItems.get(key)
    const latestItem = latestItems.get(key)
    if (!editedItem) {
      const hasUserRemovedItem = originalItem !== undefined
      return hasUserRemovedItem ? undefined : latestItem
    }
    const hasUserChangedItem =
      !originalItem || !sameJsonContent(getContent(editedItem), getContent(originalItem))
    // Keep an item that another user has removed if this user has added or changed it.
    if (!latestItem) return hasUserChangedItem ? editedItem : undefined
    // The same item can have a new id, because `getKey` may ignore the id.
    return hasUserChangedItem ? { ...editedItem, id: latestItem.id } : latestItem
  }

  // Use this user's order if they have moved any items, and otherwise the latest one.
  const keys = hasSameOrder(originalItems, editedItems)
    ? insertMissingKeys(latestItems, editedItems)
    : insertMissingKeys(editedItems, latestItems)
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
 * the key that precedes it in `otherItems`.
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
