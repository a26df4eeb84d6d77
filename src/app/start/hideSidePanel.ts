import type { ChatState } from '../../chat/index.ts'
import { hasRoomForToolBesideChat } from '../layout/hasRoomForToolBesideChat.ts'
import { CLOSE_ANIMATION_MS } from '../panels/closePanelsAndNavigate.ts'
import type { Step } from './steps.ts'

/**
 * Closes the side panel, such as the workbench, when another panel takes its space, so that the
 * conversation stays visible. Reopens it when the other panel has closed.
 */
export const hideSidePanel: Step = (app) => {
  const { panels, layout, chat } = app
  let hadRoom = hasRoomForToolBesideChat(app)
  let timer: ReturnType<typeof setTimeout> | undefined
  /**
   * The side panel that was closed to make room, so that it can be reopened later. This only
   * happens if the user hasn't left the conversation in the meantime.
   */
  let closedTool: Pick<ChatState, 'sidePanel' | 'visitCount'> | null = null

  function closeOrReopenSidePanelToFit() {
    const hasRoom = hasRoomForToolBesideChat(app)
    if (hasRoom === hadRoom) {
      // If the user has opened a side panel since the earlier one was closed, don't reopen the
      // earlier one.
      if (chat.getState().sidePanel) closedTool = null
      return
    }
    hadRoom = hasRoom
    clearTimeout(timer)
    // Wait before reopening the side panel, because another panel may replace the one that is
    // closing.
    if (hasRoom) timer = setTimeout(reopenSidePanel, 2 * CLOSE_ANIMATION_MS)
    else closeAndRememberSidePanel()
  }

  function closeAndRememberSidePanel() {
    const { sidePanel, visitCount } = chat.getState()
    if (!sidePanel) return
    chat.showSidePanel(null)
    closedTool = { sidePanel, visitCount }
  }

  function reopenSidePanel() {
    const now = chat.getState()
    if (closedTool?.visitCount === now.visitCount && !now.sidePanel)
      chat.showSidePanel(closedTool.sidePanel)
    closedTool = null
  }

  return [
    () => clearTimeout(timer),
    ...[panels, layout, chat].map((store) => store.subscribe(closeOrReopenSidePanelToFit)),
  ]
}
