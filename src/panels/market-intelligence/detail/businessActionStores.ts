import { createStore, type StoreApi } from 'zustand/vanilla'

interface Message {
  text: string
  isError: boolean
}

/**
 * The running action on a business (`doing`), and the results of its last actions. The keys of
 * `messages` identify where each result is displayed.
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
     * Removes the result messages of these businesses. Called when their list is opened again,
     * because the messages are then outdated.
     */
    clearMessages(ids: readonly unknown[]) {
      for (const id of ids) {
        const work = stores.get(Number(id))
        if (work && !work.getState().doing) work.setState({ messages: {} })
      }
    },
  }
}
