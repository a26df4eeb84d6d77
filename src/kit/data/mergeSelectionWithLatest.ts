/**
 * Merges the selections of two users in the same list, such as checked options. `ownBefore` is the
 * selection that this user began with, `ownNow` is their current one, and `latest` is the other
 * user's.
 */
export function mergeSelectionWithLatest<Item>(
  latest: readonly Item[],
  ownBefore: readonly Item[],
  ownNow: readonly Item[],
): Item[] {
  const removed = ownBefore.filter((item) => !ownNow.includes(item))
  const added = ownNow.filter((item) => !ownBefore.includes(item))
  return [...new Set([...latest.filter((item) => !removed.includes(item)), ...added])]
}
