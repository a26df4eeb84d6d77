import { hasUnsavedEdits, requestPanelTab } from '../../kit/context/index.ts'
import { announce } from '../../lib/events.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import { leavePanels } from '../panels/leavePanels.ts'
import { SERVER_NAMES } from '../panels/serverNames.ts'
import type { App } from '../state/app.ts'

/** What the assistant can open beside the panels. */
const PLACES: Readonly<Record<string, (app: App) => void>> = {
  dashboard: ({ chat }) => chat.startNew('dashboard'),
  models: ({ menus }) => menus.showSection('right-settings'),
  logout: ({ dialogs }) => dialogs.show({ name: 'logout' }),
  prompt_library: () => announce('quorvin:open-prompt-library'),
}

/**
 * Opens what the assistant wants to show, unless the user has moved on since the message was sent or
 * would lose an edit.
 */
export function routeWorkspaceOpen(app: App, event: UiEvent): void {
  const { panel: name = '', tab, thread_id: thread, navigation_token: token } = event
  const isHere = () => Number(thread) === app.chat.getState().threadId
  if (!isHere() || token !== String(app.panels.navigation()) || hasUnsavedEdits()) return
  if (name === 'email_inbox' && event['auto_open'] === false) return

  if (Object.hasOwn(PLACES, name)) return PLACES[name]?.(app)
  const named = Object.hasOwn(SERVER_NAMES, name) ? SERVER_NAMES[name] : undefined
  const opening = typeof named === 'function' ? named(event) : named
  if (!opening || !app.panels.definition(opening.panel)) return

  const { panel, on } = opening
  void app.panels.load(panel)
  leavePanels(app, () => {
    if (!isHere()) return
    app.panels.open(panel, on)
    const navigation = app.panels.navigation()
    const isStillShown = () => isHere() && app.panels.navigation() === navigation
    if (typeof tab === 'string' && tab) requestPanelTab(name, tab, isStillShown)
  })
}
