import type { ChatStore } from '../../chat/index.ts'
import { requestPanelTab, tellKeptEdits } from '../../kit/context/index.ts'
import { announce } from '../../lib/events.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import { capturePlace } from '../panels/capturePlace.ts'
import { leavePanels } from '../panels/leavePanels.ts'
import { needsMoreRoom } from '../panels/openPanelExclusive.ts'
import { findCalled, hasPlace, type Opening } from '../panels/places.ts'
import { readRunId } from '../panels/readRunId.ts'
import { SERVER_NAMES } from '../panels/serverNames.ts'
import type { App } from '../state/app.ts'
import { wouldLoseEdits } from './wouldLoseEdits.ts'

type Show = (app: App) => void

/** What the assistant can show beside panels and dialogs. */
const VIEWS: Readonly<Record<string, Show>> = {
  dashboard: ({ chat }) => afterAnswer(chat, () => chat.startNew('dashboard')),
  models: ({ menus }) => menus.reveal('tools', 'right-settings'),
  prompt_library: () => announce('quorvin:open-prompt-library'),
  workbench: ({ chat }) => chat.showSidePanel('workbench'),
}

/**
 * Opens what the assistant wants to show, unless the user has moved on since the message was sent or
 * would lose an edit.
 */
export function routeWorkspaceOpen(app: App, event: UiEvent): void {
  const { panels, chat } = app
  const isHere = () => Number(event.thread_id) === chat.getState().threadId
  if (!isHere()) return
  const emailRun = event.panel === 'email_inbox' ? readRunId(event['run_uuid']) : null
  if (emailRun) {
    const storedId = Number(event['chat_message_id']) || null
    chat.noteEmailReview(Number(event.thread_id), emailRun, storedId)
    if (event['auto_open'] === false) return
  }
  const hasMovedOn = event.navigation_token !== String(panels.navigation())
  if (hasMovedOn) return
  if (wouldLoseEdits(app)) return tellKeptEdits()
  const show = prepare(app, event)
  if (show) leavePanels(app, () => isHere() && show(app))
}

/** What shows the place that the event names, if the user can go there. */
function prepare(app: App, event: UiEvent): Show | undefined {
  const { panel: name = '' } = event
  if (Object.hasOwn(VIEWS, name)) return VIEWS[name]
  const named = Object.hasOwn(SERVER_NAMES, name)
    ? SERVER_NAMES[name]
    : findCalled(app.panels.registered, 'assistant', name)
  const place = typeof named === 'function' ? named(event) : named
  if (!place || !hasPlace(app, place)) return undefined
  if ('name' in place) return ({ dialogs }) => dialogs.show(place)
  return preparePanel(app, place, event)
}

function preparePanel(app: App, opening: Opening, { panel: name = '', tab }: UiEvent) {
  const { panels, dialogs } = app
  const { panel, on } = opening
  if (needsMoreRoom(opening)) {
    dialogs.show({ name: 'creatives_notice' })
    return undefined
  }
  void panels.load(panel)
  return () => {
    panels.open(panel, on)
    if (typeof tab === 'string' && tab) requestPanelTab(name, tab, capturePlace(app))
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
