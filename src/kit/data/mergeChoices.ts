/** What two people have chosen from a list: `before` is what stood there when the user began. */
export function mergeChoices<Item>(
  latest: readonly Item[],
  before: readonly Item[],
  chosen: readonly Item[],
): Item[] {
  const kept = latest.filter((item) => chosen.includes(item) || !before.includes(item))
  return [...new Set([...kept, ...chosen.filter((item) => !before.includes(item))])]
}
