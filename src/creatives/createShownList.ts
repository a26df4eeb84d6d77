/** What is saved or removed, for all lists that show it. */
export function createShownList<Entry extends { id: number }>() {
  type Update = (entries: readonly Entry[]) => Entry[]
  const lists = new Set<(update: Update) => void>()
  const tell = (update: Update) => {
    for (const change of lists) change(update)
  }
  return {
    /** Hears what has become of the entries, until the result is called. */
    subscribe(change: (update: Update) => void): () => void {
      lists.add(change)
      return () => void lists.delete(change)
    },
    /** It leads every list, as it is now. */
    show: (entry: Entry) =>
      tell((entries) => [
        { ...entries.find(({ id }) => id === entry.id), ...entry },
        ...entries.filter(({ id }) => id !== entry.id),
      ]),
    hide: (gone: number) => tell((entries) => entries.filter(({ id }) => id !== gone)),
  }
}
