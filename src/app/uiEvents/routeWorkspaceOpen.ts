import type { ChatStore } from '../../chat/index.ts'
import { hasUnsavedEdits, requestPanelTab } from '../../kit/context/index.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import { leavePanels } from '../panels/leavePanels.ts'
import { SERVER_NAMES } from '../panels/serverNames.ts'
import type { App } from '../state/app.ts'

/** What the assistant can show beside the panels. */
const PLACES: Readonly<Record<string, (app: App) => void>> = {
  dashboard: ({ chat }) => afterAnswer(chat, () => chat.startNew('dashboard')),
  logout: ({ dialogs }) => dialogs.show({ name: 'logout' }),
}

/**
 * Opens what the assistant wants to show, unless the user has moved on since the message was sent or
 * would lose an edit.
 */
export function routeWorkspaceOpen(app: App, event: UiEvent): void {
  const { panels, chat } = app
  const isHere = () => Number(event.thread_id) === chat.getState().threadId
  const hasMovedOn = !isHere() || event.navigation_token !== String(panels.navigation())
  if (hasMovedOn || panels.holdEdits() || hasUnsavedEdits()) return
  if (event.panel === 'email_inbox' && event['auto_open'] === false) return
  const show = findShow(app, event)
  if (show) leavePanels(app, () => isHere() && show(app))
}

function findShow({ panels, chat }: App, event: UiEvent): ((app: App) => void) | undefined {
  const { panel: name = '', tab } = event
  if (Object.hasOwn(PLACES, name)) return PLACES[name]
  const named = Object.hasOwn(SERVER_NAMES, name) ? SERVER_NAMES[name] : undefined
  const opening = typeof named === 'function' ? named(event) : named
  if (!opening || !panels.definition(opening.panel)) return undefined
  void panels.load(opening.panel)
  return () => {
    panels.open(opening.panel, opening.on)
    const [navigation, { threadId }] = [panels.navigation(), chat.getState()]
    const isStillShown = () =>
      panels.navigation() === navigation && chat.getState().threadId === threadId
    if (typeof tab === 'string' && tab) requestPanelTab(name, tab, isStillShown)
  }
}

/** Leaving a conversation would cut off the answer that the instruction came with. */
function afterAnswer(chat: ChatStore, run: () => void) {
  const { threadId } = chat.getState()
  const stop = chat.subscribe(proceed)
  proceed()

  function proceed() {
    const now = chat.getState()
    if (now.isSending && now.threadId === threadId) return
    stop()
    if (now.threadId === threadId) run()
  }
}
