import { createStore, type StoreApi } from 'zustand/vanilla'

interface Message {
  text: string
  isError: boolean
}

/** What is being done about a business, and what came of it, by the place where it is told. */
export interface Work {
  doing: string | null
  messages: Readonly<Record<string, Message>>
}

export type WorkStore = StoreApi<Work>

/** The work on each business. It goes on while the user looks at something else. */
export function createWorks() {
  const works = new Map<number, WorkStore>()
  return {
    of(id: number): WorkStore {
      const known = works.get(id)
      if (known) return known
      const work = createStore<Work>(() => ({ doing: null, messages: {} }))
      works.set(id, work)
      return work
    },
    /** Their list is opened anew: what was said before no longer holds. */
    clearMessages(ids: readonly unknown[]) {
      for (const id of ids) {
        const work = works.get(Number(id))
        if (work && !work.getState().doing) work.setState({ messages: {} })
      }
    },
  }
}
