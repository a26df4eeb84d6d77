import { createStore } from 'zustand/vanilla'
import { createUnsavedInputTracker } from '../../kit/context/index.ts'
import type { PanelNotes, RegisteredPanel } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import { isShallowEqual } from '../../lib/isShallowEqual.ts'
import { createPendingNavigation } from './createPendingNavigation.ts'
import {
  type PanelState,
  type PanelStates,
  hasOutdatedContent,
  isPanelVisible,
  createInitialPanelState,
} from './panelState.ts'

export type Panels = ReturnType<typeof createPanelsStore>

/** Creates the store of all panels. Calls with an id that isn't registered do nothing. */
export function createPanelsStore(registered: readonly RegisteredPanel[]) {
  const definitions = new Map(registered.map((panel) => [panel.id, panel]))
  const store = createStore<PanelStates>(() =>
    Object.fromEntries(registered.map((panel) => [panel.id, createInitialPanelState(panel)])),
  )
  const inputTrackers = new Map(
    registered.map(({ id, leaveQuestion }) => [
      id,
      createUnsavedInputTracker(() => isPanelVisible(store.getState()[id]), {
        question: leaveQuestion,
        onSaveEnd: (wasSuccessful) => handlePanelSaveEnd(id, wasSuccessful),
      }),
    ]),
  )
  const pendingNavigation = createPendingNavigation({
    isOpen: (id) => store.getState()[id]?.isOpen === true,
    setOpening: (id, isOpening) => changePanelState(id, { isOpening }),
  })
  let navigationCount = 0

  function changePanelState(id: PanelId, changes: Partial<PanelState>) {
    const state = store.getState()[id]
    const nextState = state && { ...state, ...changes }
    // Skip updates that change nothing: opening a panel closes all others, and most of them are
    // closed already.
    if (!isShallowEqual(state, nextState)) store.setState({ [id]: nextState })
  }

  async function loadPanelCode(id: PanelId) {
    const definition = definitions.get(id)
    const status = store.getState()[id]?.code.status
    if (!definition || status === 'loading' || status === 'ready') return
    changePanelState(id, { code: { status: 'loading' } })
    try {
      const { default: Panel } = await definition.load()
      changePanelState(id, { code: { status: 'ready', Panel } })
    } catch (failure) {
      console.error(`The panel ${id} could not be loaded:`, failure)
      changePanelState(id, { code: { status: 'failed', failure } })
    }
  }

  const bringPanelToFront = (id: PanelId) =>
    changePanelState(id, { raiseCount: (store.getState()[id]?.raiseCount ?? 0) + 1 })

  // If a panel is closed during a save, it stays mounted until the save has ended:
  //
  // 1. `closePanel` sets `saveAfterClosing` to `running`.
  // 2. If the user reopens the panel before the save has ended, `openPanel` sets it to
  //    `delaysReopening`, and a skeleton covers the panel.
  // 3. If the save succeeds, `showTarget` shows what the panel was reopened with. If it fails,
  //    `handlePanelSaveEnd` shows the input that couldn't be saved instead.

  function closePanel(id: PanelId) {
    pendingNavigation.cancelFromOrTo(id)
    const state = store.getState()[id]
    const inputTracker = inputTrackers.get(id)
    if (!state || !inputTracker) return
    inputTracker.pendingLeave.cancel()
    // Check this before `discard`, because discarded input no longer counts as unsaved.
    const wasSavingInBackground = state.isOpen
      ? inputTracker.isOnlySavingInBackground()
      : state.wasSavingInBackground
    inputTracker.discard()
    // The save from an earlier closing may still be pending, even if its form no longer exists.
    const isSaving = inputTracker.isSaving() || state.saveAfterClosing !== 'none'
    changePanelState(id, {
      isOpen: false,
      wasSavingInBackground,
      saveAfterClosing: isSaving ? 'running' : 'none',
    })
  }

  function openPanel(id: PanelId, target: object = {}) {
    const inputTracker = inputTrackers.get(id)
    if (!inputTracker) return
    pendingNavigation.cancelFromOrTo(id)
    if (inputTracker.isDirty()) return bringPanelToFront(id)
    void loadPanelCode(id)
    // Panels that the user can go back to don't wait for their save, because they aren't reset.
    const mustWaitForSave = !store.getState()[id]?.isKept && inputTracker.delaysLeaving()
    if (!mustWaitForSave) return showTarget(id, target)
    changePanelState(id, {
      isOpen: true,
      isOpening: false,
      saveAfterClosing: 'delaysReopening',
    })
    inputTracker.reopenWhenSaved(() => showTarget(id, target))
  }

  function showTarget(id: PanelId, target: object) {
    const state = store.getState()[id]
    if (!state) return
    const { defaultTarget, keptTargets = [] } = definitions.get(id) ?? {}
    const keptTarget = Object.fromEntries(
      Object.entries(state.target).filter(([name]) => keptTargets.includes(name)),
    )
    const shouldRemount = hasOutdatedContent(state)
    if (shouldRemount) inputTrackers.get(id)?.discardAll()
    changePanelState(id, {
      isOpen: true,
      isOpening: false,
      isKept: false,
      saveAfterClosing: 'none',
      wasSavingInBackground: false,
      target: { ...defaultTarget, ...keptTarget, ...target },
      openCount: state.openCount + 1,
      instance: shouldRemount ? state.instance + 1 : state.instance,
    })
  }

  /** Handles the end of a save in a closed panel. Returns whether the panel reopens. */
  function handlePanelSaveEnd(id: PanelId, wasSuccessful: boolean): boolean {
    const { saveAfterClosing = 'none' } = store.getState()[id] ?? {}
    if (saveAfterClosing === 'none') return false
    if (!wasSuccessful) {
      // If the panel was about to open with another target, cancel that, because it would discard
      // the input that couldn't be saved.
      pendingNavigation.cancelTo(id)
      inputTrackers.get(id)?.pendingLeave.cancel()
      changePanelState(id, { saveAfterClosing: 'none', isOpen: true })
      return true
    }
    // `delaysReopening` stays until `showTarget` is called, which needs it.
    if (saveAfterClosing === 'running') changePanelState(id, { saveAfterClosing: 'none' })
    return false
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    registered,
    loadPanelCode,
    getDefinition: (id: PanelId) => definitions.get(id),

    /** Returns the object that tracks unsaved input in a panel. */
    getInputTracker: (id: PanelId) => inputTrackers.get(id),

    /**
     * Opens a panel without closing the others. In most cases, use `openPanelExclusive` instead. If
     * the panel already contains unsaved input, it only comes to the front and ignores `target`. If
     * its last save is still pending, it shows `target` after the save.
     */
    open: openPanel,
    /** Brings an open panel to the front without changing it. */
    bringPanelToFront,
    /** Closes a panel that is open or about to open, and cancels any pending navigation from it. */
    close: closePanel,
    /**
     * Sets which panels stay mounted after they were closed, because the user can go back to them
     * from another panel.
     */
    setKeptPanels(ids: readonly PanelId[]) {
      for (const { id } of registered) {
        const isKept = ids.includes(id)
        if (store.getState()[id]?.isKept !== isKept) changePanelState(id, { isKept })
      }
    },
    /** Changes the target of an open panel. */
    retarget: (id: PanelId, target: object) =>
      changePanelState(id, { target: { ...store.getState()[id]?.target, ...target } }),
    updateNotes: (id: PanelId, notes: Partial<PanelNotes>) => changePanelState(id, notes),

    /** Returns whether the given panel has unsaved input, or by default, whether any panel has. */
    hasUnsavedText: (panel?: string) =>
      [...inputTrackers].some(
        ([id, inputTracker]) => (panel === undefined || panel === id) && inputTracker.isDirty(),
      ),

    scheduleNavigation: pendingNavigation.schedule,
    getPendingPanelOpener: pendingNavigation.getNavigationFinisher,
    cancelNavigationOf: pendingNavigation.cancelFromOrTo,

    /**
     * Increments the number of times that the user has navigated between panels. The assistant's
     * instructions contain this number from when the message was sent, and are ignored if it has
     * changed since.
     */
    countNavigation: () => ++navigationCount,
    getNavigationCount: () => navigationCount,
  }
}
