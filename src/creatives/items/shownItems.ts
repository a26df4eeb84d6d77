import type { CreativeWorkspaceItem } from './records.ts'

type Update = (items: readonly CreativeWorkspaceItem[]) => CreativeWorkspaceItem[]

const lists = new Set<(update: Update) => void>()

/** Hears what has become of the saved items, until the result is called. */
export function subscribeToItems(change: (update: Update) => void): () => void {
  lists.add(change)
  return () => void lists.delete(change)
}

const tell = (update: Update) => {
  for (const change of lists) change(update)
}

/** A saved item leads every list, as it is now. */
export function showItem({ data: _, ...item }: CreativeWorkspaceItem<unknown>): void {
  tell((items) => [
    { ...items.find(({ id }) => id === item.id), ...item },
    ...items.filter(({ id }) => id !== item.id),
  ])
}

export const hideItem = (id: number): void =>
  tell((items) => items.filter((known) => known.id !== id))
