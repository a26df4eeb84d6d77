import { createStore } from 'zustand/vanilla'

export function createPlaceholderChat() {
  const store = createStore<{ threadId: number | null }>(() => ({ threadId: null }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    startNew(_view?: 'dashboard' | 'chat') {},
    prefill(_text: string) {},
    sendMessage: (_text: string) => Promise.resolve(),
    open: (_threadId: number) => Promise.resolve(),
    resume: () => Promise.resolve(),
    threads: { load: () => Promise.resolve([]) },
  }
}
