/**
 * Keeps several lists of the same entries in sync: when an entry is saved or removed, all of them
 * are updated.
 */
export function createListSynchronizer<Entry extends { id: number }>() {
  type Update = (entries: readonly Entry[]) => Entry[]
  const lists = new Set<(update: Update) => void>()
  const updateSubscribedLists = (update: Update) => {
    for (const change of lists) change(update)
  }
  return {
    /**
     * Registers a list that should be kept in sync. `change` receives a function that turns the
     * list's current entries into the updated ones. Returns a function that unsubscribes.
     */
    subscribe(change: (update: Update) => void): () => void {
      lists.add(change)
      return () => void lists.delete(change)
    },
    /** Puts the entry at the top of every list, with its latest data. */
    show: (entry: Entry) =>
      updateSubscribedLists((entries) => [
        { ...entries.find(({ id }) => id === entry.id), ...entry },
        ...entries.filter(({ id }) => id !== entry.id),
      ]),
    hide: (removedId: number) =>
      updateSubscribedLists((entries) => entries.filter(({ id }) => id !== removedId)),
  }
}
