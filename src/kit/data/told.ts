import type { ReactNode } from 'react'
import { createStore } from 'zustand/vanilla'
import type { NoticeTone } from '../ui/lists/Notice.tsx'

/** What came of a press, in words. */
export interface Told {
  id: number
  text: ReactNode
  tone: NoticeTone
  /**
   * Goes by itself after so many milliseconds. What is `kept` stays until it is put away, and what is
   * `heard` is for those who don't see the list change.
   */
  shown: number | 'kept' | 'heard'
  dismissLabel: string
}

interface State {
  said: readonly Told[]
  /** Where it could show, those on top last. */
  places: readonly object[]
}

/** What is told in one panel: the last thing, and all that is kept. */
export function createTold() {
  const store = createStore<State>(() => ({ said: [], places: [] }))
  let last = 0
  return {
    store,
    tell(words: Omit<Told, 'id'>) {
      const next = { ...words, id: ++last }
      store.setState(({ said }) => ({
        said: [...said.filter(({ shown, text }) => shown === 'kept' && text !== next.text), next],
      }))
    },
    takeAway: (gone: readonly Told[]) =>
      store.setState(({ said }) => ({ said: said.filter((each) => !gone.includes(each)) })),
    addPlace(place: object) {
      store.setState(({ places }) => ({ places: [...places, place] }))
      return () =>
        store.setState(({ places }) => ({ places: places.filter((each) => each !== place) }))
    },
  }
}
