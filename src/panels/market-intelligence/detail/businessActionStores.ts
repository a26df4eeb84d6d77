import { createStore, type StoreApi } from 'zustand/vanilla'

interface Message {
  text: string
  isError: boolean
}

/**
 * Name of the running action for a business, and the results of its last actions. The keys of
 * `messages` identify where each one is displayed.
 */
export interface BusinessActionState {
  doing: string | null
  messages: Readonly<Record<string, Message>>
}

export type BusinessActionStore = StoreApi<BusinessActionState>

/**
 * Creates a store for each business, so that its running action and its messages are kept while the
 * user looks at something else.
 */
export function createBusinessActionStores() {
  const stores = new Map<number, BusinessActionStore>()
  return {
    getStore(id: number): BusinessActionStore {
      const existingStore = stores.get(id)
      if (existingStore) return existingStore
      const store = createStore<BusinessActionState>(() => ({ doing: null, messages: {} }))
      stores.set(id, store)
      return store
    },
    /**
     * Called when a list with these businesses is opened again, because their old messages are
     * outdated.
     */
    clearMessages(ids: readonly unknown[]) {
      for (const id of ids) {
        const work = stores.get(Number(id))
        if (work && !work.getState().doing) work.setState({ messages: {} })
      }
    },
  }
}
