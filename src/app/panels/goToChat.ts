import { hasRoomBeside } from '../layout/hasRoomBeside.ts'
import { panelLayout } from '../layout/panelWidths.ts'
import type { App } from '../state/app.ts'
import { closePanel } from './closePanel.ts'

/**
 * Leads to another conversation, folder or project, and into view: panels that cover the whole page
 * close, unless the user wants to keep edits there.
 */
export function goToChat(app: App, go: () => void): void {
  const { panels, layout, menus } = app
  const covers = panels.registered.filter(({ id }) => {
    const panel = panels.getState()[id]
    const isThere = panel?.isOpen || panel?.isComing
    return isThere && panelLayout(panel.widthKey, layout.getState()).overlay
  })
  menus.close()
  if (!covers.every(({ id }) => closePanel(app, id))) return
  uncoverChat(app)
  go()
}

/** What belongs beside the conversation covers it where there is no room. */
export function uncoverChat(app: App): void {
  const { chat, dialogs, layout } = app
  layout.restore()
  if (panelLayout('code', layout.getState()).overlay) chat.closeSplitView()
  if (!hasRoomBeside(app)) chat.showSidePanel(null)
  if (layout.isNarrow()) dialogs.close('second_opinion')
}

export const openThread = (app: App, threadId: number): void =>
  goToChat(app, () => void app.chat.open(threadId))

export const openDashboard = (app: App): void => goToChat(app, () => app.chat.startNew('dashboard'))
