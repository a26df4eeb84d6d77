import type { PanelHost } from '../../kit/panels/index.ts'
import type { App } from '../state/app.ts'
import { closePanel } from './closePanel.ts'
import { openFilePreviewById } from './openFilePreviewById.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import { hasPlace, type Opening, type Place } from './places.ts'

/** What panels may ask of the app: the one way from a panel to anything outside it. */
export function createPanelHost(app: App): PanelHost {
  const { panels, dialogs, chat, layout } = app
  return {
    open: (panel, on) => openPanelExclusive(app, { panel, on } as Opening),
    close: (panel) => closePanel(app, panel),
    show: dialogs.show,
    offers: (name) => hasPlace(app, { panel: name } as Place) || hasPlace(app, { name } as Place),
    prefill: (text) => chat.prefill(text),
    send: (text) => chat.sendMessage(text),
    openConversation: (threadId) => void chat.open(threadId),
    openFile: (fileId) => openFilePreviewById(app, fileId),
    isNarrow: layout.isNarrow,
    reload: panels.reload,
    note: panels.note,
  }
}
