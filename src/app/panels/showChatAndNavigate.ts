import { hasRoomForToolBesideChat } from '../layout/hasRoomForToolBesideChat.ts'
import { getPanelLayout } from '../layout/panelWidths.ts'
import type { App } from '../state/app.ts'
import { closePanel } from './closePanel.ts'

/**
 * Closes all panels that cover the whole page, then calls `navigate` to show a conversation, folder
 * or project. Does nothing if the user wants to keep unsaved input in such a panel.
 */
export function showChatAndNavigate(app: App, navigate: () => void): void {
  const { panels, layout, menus } = app
  const coveringPanels = panels.registered.filter(({ id }) => {
    const panel = panels.getState()[id]
    const isOpenOrOpening = panel?.isOpen || panel?.isOpening
    return isOpenOrOpening && getPanelLayout(panel.widthKey, layout.getState()).coversPage
  })
  menus.close()
  if (!coveringPanels.every(({ id }) => closePanel(app, id))) return
  hideViewsOverChat(app)
  navigate()
}

/**
 * Closes everything that covers the conversation on a narrow screen, such as an expanded panel or
 * the workbench.
 */
export function hideViewsOverChat(app: App): void {
  const { chat, dialogs, layout } = app
  layout.collapse()
  if (getPanelLayout('code', layout.getState()).coversPage) chat.closeSplitView()
  if (!hasRoomForToolBesideChat(app)) chat.showSidePanel(null)
  if (layout.isNarrow()) dialogs.close('second_opinion')
}

export const openThread = (app: App, threadId: number): void =>
  showChatAndNavigate(app, () => void app.chat.open(threadId))

export const openDashboard = (app: App): void =>
  showChatAndNavigate(app, () => app.chat.startNew('dashboard'))
