import { createStore } from 'zustand/vanilla'
import type { Dialog, DialogName } from '../../kit/panels/index.ts'

export type { Dialog, DialogName }

export type Dialogs = ReturnType<typeof createDialogs>

export function createDialogs() {
  const store = createStore<{ open: readonly Dialog[] }>(() => ({ open: [] }))
  return {
    getState: store.getState,
    subscribe: store.subscribe,

    /** Opens it over those that are open, so that nothing typed there is lost. */
    show: (dialog: Dialog) =>
      store.setState(({ open }) => {
        const place = open.findIndex(({ name }) => name === dialog.name)
        return { open: place < 0 ? [...open, dialog] : open.with(place, dialog) }
      }),
    close: (name: DialogName) =>
      store.setState(({ open }) => ({ open: open.filter((dialog) => dialog.name !== name) })),
  }
}
