import { useRef, useSyncExternalStore } from 'react'
import { isShallowEqual } from '../../lib/isShallowEqual.ts'

interface Readable<State> {
  getState(): State
  subscribe(changed: () => void): () => void
}

/**
 * Reads a part of a store: `useStore(menus, ({ open }) => open === 'tools')`. The component only
 * re-renders when that part changes. New arrays and objects are compared by their items.
 */
export function useStore<State, Part = State>(
  { getState, subscribe }: Readable<State>,
  selector: (state: State) => Part = (state) => state as unknown as Part,
): Part {
  const last = useRef<Part>(undefined)
  const getSelectedState = () => {
    const part = selector(getState())
    if (isShallowEqual(last.current, part)) return last.current as Part
    last.current = part
    return part
  }
  return useSyncExternalStore(subscribe, getSelectedState, getSelectedState)
}
