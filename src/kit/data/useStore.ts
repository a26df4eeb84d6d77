import { useRef, useSyncExternalStore } from 'react'
import { shallowEqual } from '../../lib/shallowEqual.ts'

interface Readable<State> {
  getState(): State
  subscribe(changed: () => void): () => void
}

/**
 * What a component draws of a store: `useStore(menus, ({ open }) => open === 'tools')`. It draws again
 * only when that has changed. `pick` may make a list or an object: their parts are compared.
 */
export function useStore<State, Part = State>(
  { getState, subscribe }: Readable<State>,
  pick: (state: State) => Part = (state) => state as unknown as Part,
): Part {
  const last = useRef<Part>(undefined)
  const read = () => {
    const part = pick(getState())
    if (shallowEqual(last.current, part)) return last.current as Part
    last.current = part
    return part
  }
  return useSyncExternalStore(subscribe, read, read)
}
