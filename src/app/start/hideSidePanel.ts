import type { ChatState } from '../../chat/index.ts'
import { hasRoomBeside } from '../layout/hasRoomBeside.ts'
import { LEAVING_MS } from '../panels/leavePanels.ts'
import type { Step } from './steps.ts'

/**
 * A tool that takes the room beside the conversation sends away what lies there, until it closes: the
 * conversation stays in view.
 */
export const hideSidePanel: Step = (app) => {
  const { panels, layout, chat } = app
  let hadRoom = hasRoomBeside(app)
  let timer: ReturnType<typeof setTimeout> | undefined
  /** What was sent away, and from which conversation. */
  let away: Pick<ChatState, 'sidePanel' | 'visit'> | null = null

  function follow() {
    const hasRoom = hasRoomBeside(app)
    if (hasRoom === hadRoom) {
      // Whoever opens one meanwhile also decides when it closes.
      if (chat.getState().sidePanel) away = null
      return
    }
    hadRoom = hasRoom
    clearTimeout(timer)
    // Another tool may take the place of the one that leaves.
    if (hasRoom) timer = setTimeout(bringBack, 2 * LEAVING_MS)
    else sendAway()
  }

  function sendAway() {
    const { sidePanel, visit } = chat.getState()
    if (!sidePanel) return
    chat.showSidePanel(null)
    away = { sidePanel, visit }
  }

  function bringBack() {
    const now = chat.getState()
    if (away?.visit === now.visit && !now.sidePanel) chat.showSidePanel(away.sidePanel)
    away = null
  }

  return [
    () => clearTimeout(timer),
    ...[panels, layout, chat].map((store) => store.subscribe(follow)),
  ]
}
