import type { StoreApi } from 'zustand/vanilla'
import { createUnsavedInputTracker } from '../../kit/context/index.ts'
import type { RegisteredPanel } from '../../kit/panels/index.ts'
import type { createPendingNavigation } from './createPendingNavigation.ts'
import {
  changePanelState,
  isPanelVisible,
  type PanelState,
  type PanelStates,
} from './panelState.ts'

/**
 * Opens and closes one panel. If it is closed during a save, it stays mounted until the save has
 * ended. For example, the user saves contact 1, closes the panel, and opens contact 2 in it:
 *
 * 1. `close` sets `saveAfterClosing` to `running`.
 * 2. `open` sets it to `delaysReopening` if the save is still pending. A skeleton covers the panel.
 * 3. If the save succeeds, `replaceContent` shows contact 2. If it fails, `handleSaveEnd` shows
 *    contact 1 instead, with the input that couldn't be saved.
 */
export function createPanelController(
  definition: RegisteredPanel,
  panels: StoreApi<PanelStates>,
  pendingNavigation: ReturnType<typeof createPendingNavigation>,
) {
  const { id, leaveQuestion, defaultTarget, keptTargets = [] } = definition
  const getState = () => panels.getState()[id]!
  const changeState = (changes: Partial<PanelState>) => changePanelState(panels, id, changes)
  const inputTracker = createUnsavedInputTracker(() => isPanelVisible(getState()), {
    question: leaveQuestion,
    onSaveEnd: handleSaveEnd,
  })
  /**
   * Whether nothing but background saves was pending when the panel was closed. These can take
   * minutes. If the panel reopens before they end, it still shows what the user was working on.
   */
  let wasOnlySavingInBackground = false

  function open(target: object = {}) {
    pendingNavigation.cancelNavigationFromOrTo(id)
    // Showing `target` would discard unsaved input. Input that is already being saved doesn't count.
    if (inputTracker.hasUnsavedInput()) return bringToFront()
    void loadCode()
    // If the user is going back to this panel, show it as they left it.
    if (getState().isKeptForBack) return showTarget(target)
    if (!inputTracker.delaysLeaving()) return replaceContent(target)
    changeState({ isOpen: true, isOpening: false, saveAfterClosing: 'delaysReopening' })
    inputTracker.reopenWhenSaved(() => replaceContent(target))
  }

  function replaceContent(target: object) {
    // If the panel was closed during a save, it is still mounted with its previous content.
    const isStillMounted = getState().saveAfterClosing !== 'none'
    if (isStillMounted && !wasOnlySavingInBackground) resetPanel()
    showTarget(target)
  }

  /** Discards all input and remounts the panel. */
  function resetPanel() {
    // Unlike `discardUnsaved`, this includes input that is still being saved.
    inputTracker.discardAll()
    changeState({ resetCount: getState().resetCount + 1 })
  }

  function showTarget(target: object) {
    wasOnlySavingInBackground = false
    const state = getState()
    const keptTarget = Object.fromEntries(
      Object.entries(state.target).filter(([name]) => keptTargets.includes(name)),
    )
    changeState({
      isOpen: true,
      isOpening: false,
      isKeptForBack: false,
      saveAfterClosing: 'none',
      target: { ...defaultTarget, ...keptTarget, ...target },
      openCount: state.openCount + 1,
    })
  }

  /** Also called for closed panels, because some navigation closes all panels. */
  function close() {
    pendingNavigation.cancelNavigationFromOrTo(id)
    // If the panel is waiting for a save in order to show something else, cancel that.
    inputTracker.pendingLeave.cancel()
    const { isOpen, saveAfterClosing } = getState()
    if (isOpen) {
      // Check this first, because discarded input no longer counts as unsaved.
      wasOnlySavingInBackground = inputTracker.isOnlySavingInBackground()
      // This keeps input that is being saved.
      inputTracker.discardUnsaved()
    }
    // The save from an earlier closing may still be pending, even if its form no longer exists.
    const isSaving = inputTracker.isSaving() || saveAfterClosing !== 'none'
    changeState({ isOpen: false, saveAfterClosing: isSaving ? 'running' : 'none' })
  }

  /** Handles the end of a save in a closed panel. Returns whether the panel reopens. */
  function handleSaveEnd(hasSucceeded: boolean): boolean {
    const { saveAfterClosing } = getState()
    if (saveAfterClosing === 'none') return false
    if (hasSucceeded) {
      // If the panel is about to reopen, keep `delaysReopening`, so that a skeleton covers it until
      // `replaceContent` has reset it.
      if (saveAfterClosing === 'running') changeState({ saveAfterClosing: 'none' })
      return false
    }
    // If the panel was about to open with another target, cancel that, because it would discard the
    // input that couldn't be saved.
    pendingNavigation.cancelNavigationTo(id)
    inputTracker.pendingLeave.cancel()
    changeState({ saveAfterClosing: 'none', isOpen: true })
    return true
  }

  async function loadCode() {
    const { status } = getState().code
    if (status === 'loading' || status === 'ready') return
    changeState({ code: { status: 'loading' } })
    try {
      const { default: Panel } = await definition.load()
      changeState({ code: { status: 'ready', Panel } })
    } catch (failure) {
      console.error(`The panel ${id} could not be loaded:`, failure)
      changeState({ code: { status: 'failed', failure } })
    }
  }

  function bringToFront() {
    changeState({ raiseCount: getState().raiseCount + 1 })
  }

  return { definition, inputTracker, loadCode, bringToFront, open, close }
}
