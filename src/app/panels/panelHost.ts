import type { OwnHost, PanelHost } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import { changeSession } from '../../lib/session.ts'
import type { App } from '../state/app.ts'
import { findWayTo } from './findWayTo.ts'
import { openThread } from './goToChat.ts'
import { dismissPanel, stepBack, stepBackSoon, stepTo } from './nestedPanels.ts'
import { openFilePreviewById } from './openFilePreviewById.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import { hasPlace, type Opening, type Place } from './places.ts'

/** What panels may ask of the app: the one way from a panel to anything outside it. */
export function createPanelHost(app: App): PanelHost {
  const { panels, dialogs, chat, layout, account } = app
  return {
    open: (panel, on) => openPanelExclusive(app, { panel, on } as Opening),
    wayTo: (name, id, extra) => findWayTo(app, name, id, extra),
    close: (panel) => dismissPanel(app, panel),
    show: dialogs.show,
    offers: (name) => hasPlace(app, { panel: name } as Place) || hasPlace(app, { name } as Place),
    prefill: chat.prefill,
    send: (text) => chat.sendMessage(text),
    openConversation: (threadId) => openThread(app, threadId),
    openFile: (fileId) => openFilePreviewById(app, fileId),
    isNarrow: layout.isNarrow,
    reload: panels.reload,
    changeMenus: account.setState,
    changeSession,
    note: panels.note,
  }
}

/** The same with what a panel may ask for itself. */
export const createOwnHost = (app: App, host: PanelHost, id: PanelId): OwnHost => ({
  ...host,
  step: (panel, on) => stepTo(app, id, { panel, on } as Opening),
  back: (when) => (when === 'soon' ? stepBackSoon(app, id) : stepBack(app, id)),
  retarget: (on) => app.panels.retarget(id, on),
  toggleWidth: () => app.layout.toggle(id),
})
