import { createStore } from 'zustand/vanilla'
import type { Dialog, DialogName, RegisteredDialog } from '../../kit/panels/index.ts'

export type { Dialog, DialogName }

export type Dialogs = ReturnType<typeof createDialogsStore>

/**
 * Creates the store of open dialogs. Calls with the name of a dialog that isn't registered do
 * nothing.
 */
export function createDialogsStore(registered: readonly RegisteredDialog[]) {
  const definitions = new Map(registered.map((dialog) => [dialog.name, dialog]))
  const store = createStore<{ open: readonly Dialog[] }>(() => ({ open: [] }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    getDefinition: (name: DialogName) => definitions.get(name),

    /** Opens a dialog on top of the open ones, so that input in those isn't lost. */
    show(dialog: Dialog) {
      if (!definitions.has(dialog.name)) return
      store.setState(({ open }) => {
        const index = open.findIndex(({ name }) => name === dialog.name)
        return { open: index < 0 ? [...open, dialog] : open.with(index, dialog) }
      })
    },
    close(name: DialogName) {
      const open = store.getState().open.filter((dialog) => dialog.name !== name)
      if (open.length < store.getState().open.length) store.setState({ open })
    },
  }
}
