import type { CreativeWorkspaceItem } from './records.ts'

type Update = (items: readonly CreativeWorkspaceItem[]) => CreativeWorkspaceItem[]

const lists = new Set<(update: Update) => void>()

/** Hears what has become of the saved items, until the result is called. */
export function followItems(change: (update: Update) => void): () => void {
  lists.add(change)
  return () => void lists.delete(change)
}

const tell = (update: Update) => {
  for (const change of lists) change(update)
}

/** A saved item stands in every list as it is now; a new one leads. */
export function showItem({ data: _, ...item }: CreativeWorkspaceItem<unknown>): void {
  tell((items) => {
    const isKnown = items.some(({ id }) => id === item.id)
    return isKnown
      ? items.map((known) => (known.id === item.id ? { ...known, ...item } : known))
      : [item, ...items]
  })
}

export const hideItem = (id: number): void =>
  tell((items) => items.filter((known) => known.id !== id))
