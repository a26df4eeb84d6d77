import { createStore, type StoreApi } from 'zustand/vanilla'

interface Message {
  text: string
  isError: boolean
}

/** The current action on a business, and result messages by the place where they are displayed. */
export interface BusinessActionState {
  doing: string | null
  messages: Readonly<Record<string, Message>>
}

export type WorkStore = StoreApi<BusinessActionState>

/** Actions on each business. They continue while the user looks at something else. */
export function createWorkStores() {
  const stores = new Map<number, WorkStore>()
  return {
    getStore(id: number): WorkStore {
      const existingStore = stores.get(id)
      if (existingStore) return existingStore
      const store = createStore<BusinessActionState>(() => ({ doing: null, messages: {} }))
      stores.set(id, store)
      return store
    },
    /**
     * Called when the list of these businesses is reopened, because old messages no longer apply.
     */
    clearMessages(ids: readonly unknown[]) {
      for (const id of ids) {
        const work = stores.get(Number(id))
        if (work && !work.getState().doing) work.setState({ messages: {} })
      }
    },
  }
}
