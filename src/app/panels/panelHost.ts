import type { OwnHost, PanelHost } from '../../kit/panels/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import { changeSession } from '../../lib/session.ts'
import type { App } from '../state/app.ts'
import { canUsePanel } from '../state/tools.ts'
import { showCreativesMessageInChat } from './showCreativesMessageInChat.ts'
import { getDashboardLinkHandler } from './getDashboardLinkHandler.ts'
import { getLinkOpener } from './getLinkOpener.ts'
import { showChatAndNavigate, openThread, hideViewsOverChat } from './showChatAndNavigate.ts'
import {
  closePanelOrGoBack,
  goBackFromPanel,
  goBackFromPanelAfterDelay,
  replacePanel,
} from './nestedPanels.ts'
import { openFilePreviewById } from './openFilePreviewById.ts'
import { openPanelExclusive } from './openPanelExclusive.ts'
import type { PanelDestination } from './destinations.ts'

const CONVERSATION_CHANGED = 'Nothing was sent because you switched to another conversation.'

/**
 * Creates the API through which panels use the rest of the app. Panels can't access the app's state
 * in any other way.
 */
export function createPanelHost(app: App): PanelHost {
  const { panels, dialogs, chat, layout, account } = app
  return {
    open: (panel, target) => openPanelExclusive(app, { panel, target } as PanelDestination),
    linkTo: (name, id, extra) => getDashboardLinkHandler(app, name, id, extra),
    linkToAddress: (address) => getLinkOpener(app, address),
    close(panel) {
      closePanelOrGoBack(app, panel)
      return !panels.getState()[panel]?.isOpen
    },
    showDialog: dialogs.show,
    hasTool: (panel) => canUsePanel(account.getState(), panel),
    prefill(text, driveFile) {
      hideViewsOverChat(app)
      chat.prefill(text, driveFile)
    },
    async sendMessage(text, onFailure, threadId = chat.getState().threadId) {
      if (threadId !== chat.getState().threadId) throw new Error(CONVERSATION_CHANGED)
      await chat.sendText(text, onFailure)
      // Collapse an expanded panel, which would hide the answer.
      layout.collapse()
    },
    isAnswering: () => chat.getState().isSending,
    openConversation: (threadId) => openThread(app, threadId),
    newConversation: (view) => showChatAndNavigate(app, () => chat.startNew(view)),
    deliverMessage: (event) => showCreativesMessageInChat(app, event),
    chooseModel: (model) => chat.model.choose(model),
    openFile: (fileId) => openFilePreviewById(app, fileId),
    isNarrow: layout.isNarrow,
    changeMenus: account.setState,
    changeSession,
    updatePanelNotes: panels.updateNotes,
  }
}

/**
 * Creates the host of a single panel: the shared API, and functions for the panel itself. These do
 * nothing once the panel has been reopened, so that late responses can't affect it.
 */
export function createHostForPanel(
  app: App,
  host: PanelHost,
  id: PanelId,
  openCount = app.panels.getState()[id]?.openCount,
): OwnHost {
  const { panels, layout } = app
  const isOpenCountUnchanged = () => panels.getState()[id]?.openCount === openCount
  /** Returns whether the panel has closed. The user may want to stay because of unsaved input. */
  const closePanelUnlessReopened = () => isOpenCountUnchanged() && host.close(id)
  return {
    ...host,
    close: (panel) => (panel === id ? closePanelUnlessReopened() : host.close(panel)),
    closeAndPrefill(text, driveFile) {
      if (closePanelUnlessReopened()) host.prefill(text, driveFile)
    },
    prefillBeside(text) {
      if (!host.isNarrow() || closePanelUnlessReopened()) host.prefill(text)
    },
    openRelated(panel, target) {
      if (isOpenCountUnchanged()) replacePanel(app, id, { panel, target } as PanelDestination)
    },
    goBack(when) {
      if (!isOpenCountUnchanged()) return
      if (when === 'soon') goBackFromPanelAfterDelay(app, id)
      else goBackFromPanel(app, id)
    },
    changeTarget(target) {
      if (isOpenCountUnchanged()) panels.retarget(id, target)
    },
    toggleWidth: () => layout.toggleExpanded(id),
  }
}
