import { createStore } from 'zustand/vanilla'

/** The dialogs over the whole app, each with what it is about: `{ name: 'move_thread', threadId }`. */
export type Dialog =
  | { name: 'logout' }
  | { name: 'new_folder' }
  | { name: 'move_thread'; threadId: number }
  | { name: 'bug_report'; description: string }
  | { name: 'setup_wizard' }
  | { name: 'creatives_notice' }

export type Dialogs = ReturnType<typeof createDialogs>

export function createDialogs() {
  const store = createStore<{ open: Dialog | null }>(() => ({ open: null }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    show: (open: Dialog) => store.setState({ open }),
    close: () => store.setState({ open: null }),
  }
}
