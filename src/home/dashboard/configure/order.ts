/** Takes an entry out, unless it is the last one, or puts it at the end. */
export function toggled<Entry>(list: readonly Entry[], entry: Entry): Entry[] {
  if (!list.includes(entry)) return [...list, entry]
  return list.length === 1 ? [...list] : list.filter((other) => other !== entry)
}

/** Lets an entry change places with the one before or after it, if there is one. */
export function moved<Entry>(list: readonly Entry[], entry: Entry, step: -1 | 1): Entry[] {
  const from = list.indexOf(entry)
  const other = list[from + step]
  if (from < 0 || other === undefined) return [...list]
  return list.with(from, other).with(from + step, entry)
}
