import {
  attachmentPorts,
  createChatEngine,
  createFollowupsStore,
  createAiModelPreferenceSync,
  createVoiceStore,
  type ChatStore,
  type VoiceStore,
} from '../../chat/index.ts'
import {
  createChecklistStore,
  createDashboardStore,
  type Checklist,
  type Dashboard,
} from '../../home/index.ts'
import {
  buildPanelContext,
  createUnsavedInputTracker,
  emitResourceChanged,
  flushPanelObservations,
  type UnsavedInputTracker,
} from '../../kit/context/index.ts'
import { getSession } from '../../lib/session.ts'
import { localStore } from '../../lib/storage.ts'
import { waitForNextPaint } from '../../lib/waitForNextPaint.ts'
import { DIALOGS } from '../dialogs/registry.ts'
import { hasRoomForToolBesideChat } from '../layout/hasRoomForToolBesideChat.ts'
import { getViewportInfo, getWidePanelKeys } from '../layout/panelWidths.ts'
import { PANELS } from '../panels/registry.ts'
import { createUiEventHandler } from '../uiEvents/handleUiEvent.ts'
import { createAccountStore, type Account } from './account.ts'
import { createChatWithUnsavedWarning } from './createChatWithUnsavedWarning.ts'
import { createDialogsStore, type Dialogs } from './dialogs.ts'
import { createLayoutStore, type Layout } from './layout.ts'
import { createMenusStore, type Menus } from './menus.ts'
import { createPanelsStore, type Panels } from './panels.ts'

/**
 * The shared state of the whole page. Functions that change several of its parts take the app as
 * their first argument.
 */
export interface App {
  account: Account
  chat: ChatStore
  /** Tracks unsaved input in the conversation's column. Each panel has its own tracker. */
  chatInputTracker: UnsavedInputTracker
  voice: VoiceStore
  dashboard: Dashboard
  checklist: Checklist
  panels: Panels
  menus: Menus
  dialogs: Dialogs
  layout: Layout
}

export function createAppState(): App {
  const account = createAccountStore(getSession())
  const panels = createPanelsStore(PANELS)
  const dialogs = createDialogsStore(DIALOGS)
  const layout = createLayoutStore(
    () => getViewportInfo(window),
    localStore,
    getWidePanelKeys(PANELS),
  )
  // The stores below call functions that use `app` and `handleUiEvent`, but only once these exist.
  const voice = createVoiceStore({
    getChat: () => app.chat,
    getModel: () => account.getState().model,
  })
  // Unlike a panel, the conversation's column is always open.
  const chatInputTracker = createUnsavedInputTracker(() => true)
  const app: App = {
    account,
    chatInputTracker,
    panels,
    menus: createMenusStore(localStore),
    dialogs,
    layout,
    voice,
    dashboard: createDashboardStore(),
    checklist: createChecklistStore(),
    chat: createChatWithUnsavedWarning(
      chatInputTracker,
      createChatEngine({
        ...attachmentPorts,
        voice: voice.port,
        createStepRewriter: voice.createStepRewriter,
        model: createAiModelPreferenceSync(account),
        followups: createFollowupsStore(() => app.chat),
        getPanelContext: (threadId) =>
          buildPanelContext(threadId, String(panels.getNavigationCount())),
        flushObservations: flushPanelObservations,
        waitForPaint: waitForNextPaint,
        canShareLocation: () => account.getState().sharesLocation,
        handleUiEvent: (event) => handleUiEvent(event),
        openBugReport: (description) => dialogs.show({ name: 'bug_report', description }),
        isNarrow: () => !hasRoomForToolBesideChat(app),
        reloadFiles: () => emitResourceChanged(['files']),
      }),
    ),
  }
  const handleUiEvent = createUiEventHandler(app)
  return app
}
