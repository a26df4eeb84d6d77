import { createStore } from 'zustand/vanilla'
import type { Dialog, DialogName, RegisteredDialog } from '../../kit/panels/index.ts'

export type { Dialog, DialogName }

export type Dialogs = ReturnType<typeof createDialogs>

/** Knows the registered dialogs alone: all that is asked of another one changes nothing. */
export function createDialogs(registered: readonly RegisteredDialog[]) {
  const definitions = new Map(registered.map((dialog) => [dialog.name, dialog]))
  const store = createStore<{ open: readonly Dialog[] }>(() => ({ open: [] }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,
    definition: (name: DialogName) => definitions.get(name),

    /** Opens it over those that are open, so that nothing typed there is lost. */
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
