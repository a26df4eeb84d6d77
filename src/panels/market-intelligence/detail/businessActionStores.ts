import { createStore, type StoreApi } from 'zustand/vanilla'

/** The actions for a business. Only one of them can run at a time. */
export type BusinessActionName =
  | 'refresh-details'
  | 'fill-data-gaps'
  | 'search-people'
  | 'look-up-contacts'
  | `accept-match:${string}`
  | 'load-save-preview'
  | SaveKey

/** Identifies the lead or the contact that is saved, for example "contact:12". */
export type SaveKey = 'lead' | `contact:${string | number}`

/** Identifies where the result of an action is displayed. */
export type BusinessMessageKey =
  /** Next to the research options. */
  | 'research'
  /** Result of the search for more people. */
  | 'search-people'
  /** Progress and result of looking up contact details. */
  | 'contact-lookup-status'
  /** Says that the list couldn't be reloaded after such a lookup. */
  | 'contact-lookup-reload-error'
  /** Result for a single person of the business. */
  | `person:${string}`
  | LoadErrorKey
  /** Next to the button that saves the lead or contact. */
  | SaveKey

/** These messages only exist if the save preview couldn't be loaded, and say why. */
export type LoadErrorKey =
  /** On wide screens, at the top of the details. */
  | 'save-preview-load-error'
  /** On phones, in the section for contacts or for the lead. */
  | 'contacts-load-error'
  | 'lead-load-error'

interface Message {
  text: string
  isError: boolean
}

export interface BusinessActionState {
  runningAction: BusinessActionName | null
  /** Results of the last actions. */
  messages: Readonly<Partial<Record<BusinessMessageKey, Message>>>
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
      const store = createStore<BusinessActionState>(() => ({ runningAction: null, messages: {} }))
      stores.set(id, store)
      return store
    },
    /**
     * Removes the result messages of these businesses. Called when their list is opened again,
     * because the messages are then outdated.
     */
    clearMessages(ids: readonly unknown[]) {
      for (const id of ids) {
        const store = stores.get(Number(id))
        if (store && !store.getState().runningAction) store.setState({ messages: {} })
      }
    },
  }
}
