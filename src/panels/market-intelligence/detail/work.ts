import { createStore, type StoreApi } from 'zustand/vanilla'

interface Message {
  text: string
  isError: boolean
}

/** The current action on a business, and result messages by the place where they are displayed. */
export interface Work {
  doing: string | null
  messages: Readonly<Record<string, Message>>
}

export type WorkStore = StoreApi<Work>

/** Actions on each business. They continue while the user looks at something else. */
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
    /**
     * Called when the list of these businesses is reopened, because old messages no longer apply.
     */
    clearMessages(ids: readonly unknown[]) {
      for (const id of ids) {
        const work = works.get(Number(id))
        if (work && !work.getState().doing) work.setState({ messages: {} })
      }
    },
  }
}
