/**
 * Merges the selections of two users in the same list, such as checked options. `before` is the
 * selection that this user began with.
 */
export function mergeSelectionWithLatest<Item>(
  latest: readonly Item[],
  before: readonly Item[],
  chosen: readonly Item[],
): Item[] {
  const remaining = latest.filter((item) => chosen.includes(item) || !before.includes(item))
  return [...new Set([...remaining, ...chosen.filter((item) => !before.includes(item))])]
}
