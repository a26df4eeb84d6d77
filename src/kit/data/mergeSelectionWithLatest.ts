/**
 * Merges the selections of two users in the same list, such as checked options. `before` is the
 * selection that this user began with, `chosen` is theirs now, and `latest` the other user's.
 */
export function mergeSelectionWithLatest<Item>(
  latest: readonly Item[],
  before: readonly Item[],
  chosen: readonly Item[],
): Item[] {
  const removed = before.filter((item) => !chosen.includes(item))
  const added = chosen.filter((item) => !before.includes(item))
  return [...new Set([...latest.filter((item) => !removed.includes(item)), ...added])]
}
