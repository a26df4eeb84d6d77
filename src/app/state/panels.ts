import { createStore } from 'zustand/vanilla'
import type { PanelNotes, RegisteredPanel } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import { createPendingNavigation } from './createPendingNavigation.ts'
import { createPanelController } from './panelController.ts'
import {
  changePanelState,
  createInitialPanelState,
  type PanelState,
  type PanelStates,
} from './panelState.ts'

export type Panels = ReturnType<typeof createPanelsStore>

/** Creates the store of all panels. Calls with an id that isn't registered do nothing. */
export function createPanelsStore(registered: readonly RegisteredPanel[]) {
  const store = createStore<PanelStates>(() =>
    Object.fromEntries(registered.map((panel) => [panel.id, createInitialPanelState(panel)])),
  )
  const changeState = (id: PanelId, changes: Partial<PanelState>) =>
    changePanelState(store, id, changes)
  const pendingNavigation = createPendingNavigation({
    isOpen: (id) => store.getState()[id]?.isOpen === true,
    setOpening: (id, isOpening) => changeState(id, { isOpening }),
  })
  const controllers = new Map(
    registered.map((panel) => [panel.id, createPanelController(panel, store, pendingNavigation)]),
  )
  let navigationCount = 0

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    registered,
    getDefinition: (id: PanelId) => controllers.get(id)?.definition,
    loadPanelCode: (id: PanelId) => controllers.get(id)?.loadCode(),

    /** Returns the object that tracks unsaved input in a panel. */
    getInputTracker: (id: PanelId) => controllers.get(id)?.inputTracker,

    /**
     * Opens a panel without closing the others. In most cases, use `openPanelExclusive` instead. If
     * the panel already contains unsaved input, it only comes to the front and ignores `target`. If
     * its last save is still pending, it shows `target` after the save.
     */
    open: (id: PanelId, target?: object) => controllers.get(id)?.open(target),
    /** Brings an open panel to the front without changing it. */
    bringPanelToFront: (id: PanelId) => controllers.get(id)?.bringToFront(),
    /** Closes a panel that is open or about to open, and cancels any pending navigation from it. */
    close: (id: PanelId) => controllers.get(id)?.close(),
    /**
     * Sets which panels stay mounted after they were closed, because the user can go back to them
     * from another panel.
     */
    setPanelsKeptForBack(ids: readonly PanelId[]) {
      for (const { id } of registered) changeState(id, { isKeptForBack: ids.includes(id) })
    },
    /** Changes the target of an open panel. */
    retarget: (id: PanelId, target: object) =>
      changeState(id, { target: { ...store.getState()[id]?.target, ...target } }),
    /** Updates what the panel itself reports, such as its `widthKey`. */
    updateNotes: (id: PanelId, notes: Partial<PanelNotes>) => changeState(id, notes),

    /** Returns whether the given panel has unsaved input, or by default, whether any panel has. */
    hasUnsavedInput: (panel?: string) =>
      [...controllers].some(
        ([id, { inputTracker }]) =>
          (panel === undefined || panel === id) && inputTracker.hasUnsavedInput(),
      ),

    // Navigation that waits until the closing panels have slid out
    scheduleNavigation: pendingNavigation.scheduleNavigation,
    /** Used by the browser's Back, which skips the rest of the wait. */
    getNavigationFinisher: pendingNavigation.getNavigationFinisher,
    cancelNavigationFromOrTo: pendingNavigation.cancelNavigationFromOrTo,

    /**
     * Increments the number of times that the user has navigated between panels. The assistant's
     * instructions contain this number from when the message was sent, and are ignored if it has
     * changed since.
     */
    countNavigation: () => ++navigationCount,
    getNavigationCount: () => navigationCount,
  }
}
