import { useSyncExternalStore } from 'react'
import { useShallow } from 'zustand/react/shallow'

interface Readable<State> {
  getState(): State
  subscribe(changed: () => void): () => void
}

/** Renders again only when what `pick` takes from the store changes, compared field by field. */
export function useStore<State, Picked>(
  store: Readable<State>,
  pick: (state: State) => Picked,
): Picked {
  const select = useShallow(pick)
  return useSyncExternalStore(store.subscribe, () => select(store.getState()))
}
