/**
 * Adds the entry to the end of the list, or removes it if it is already in the list. The last
 * remaining entry can't be removed.
 */
export function toggleEntryUnlessLast<Entry>(list: readonly Entry[], entry: Entry): Entry[] {
  if (!list.includes(entry)) return [...list, entry]
  return list.length === 1 ? [...list] : list.filter((other) => other !== entry)
}

/** Swaps an entry with the one before or after it, if there is one. */
export function moveEntry<Entry>(list: readonly Entry[], entry: Entry, step: -1 | 1): Entry[] {
  const from = list.indexOf(entry)
  const other = list[from + step]
  if (from < 0 || other === undefined) return [...list]
  return list.with(from, other).with(from + step, entry)
}
