import type { ChatStore } from '../../chat/index.ts'
import { refreshPanel, requestPanelTab, showUnsavedNotices } from '../../kit/context/index.ts'
import type { PanelId } from '../../lib/panels.ts'
import type { UiEvent } from '../../lib/uiEvents.ts'
import { createStillHereCheck } from '../panels/createStillHereCheck.ts'
import { closePanelsAndNavigate } from '../panels/closePanelsAndNavigate.ts'
import { needsLargerScreen } from '../panels/openPanelExclusive.ts'
import {
  canOpenDestination,
  isDialog,
  findPanelDestinationByName,
  type PanelDestination,
  type Destination,
} from '../panels/destinations.ts'
import { readRunId } from '../panels/readRunId.ts'
import { ASSISTANT_NAMES } from '../panels/assistantNames.ts'
import type { App } from '../state/app.ts'
import { findAssistantView } from './assistantViews.ts'
import { hasAnyUnsavedEdits } from './hasAnyUnsavedEdits.ts'

/**
 * Opens the panel, dialog or menu that the assistant names, unless the user has navigated elsewhere
 * since sending the message or would lose unsaved edits.
 */
export function routeWorkspaceOpen(app: App, event: UiEvent): void {
  if (Number(event.thread_id) !== app.chat.getState().threadId) return
  const emailReviewId = event.panel === 'email_inbox' ? readRunId(event['run_uuid']) : null
  if (emailReviewId) {
    // The answer shows a card for its email review, even if the review doesn't open now.
    linkEmailReviewToAnswer(app.chat, emailReviewId, event)
    if (event['auto_open'] === false) return
  }
  const hasNavigated = event.navigation_token !== String(app.panels.getNavigationCount())
  if (hasNavigated) return

  const destination = findDestinationOfEvent(app, event)
  if (destination && isDestinationOpen(app, destination))
    return refreshPanelAndShowRequestedTab(app, destination.panel, event)
  if (hasAnyUnsavedEdits(app)) return showUnsavedNotices(app.panels.hasUnsavedInput)
  // Views are neither panels nor dialogs, for example the dashboard.
  const showView = findAssistantView(event.panel ?? '')
  if (showView) closePanelsAndNavigate(app, () => showView(app))
  else if (destination) closePanelsAndShowDestination(app, destination, event)
}

function linkEmailReviewToAnswer(chat: ChatStore, reviewId: string, event: UiEvent) {
  const answerId = Number(event['chat_message_id']) || null
  chat.linkEmailReview(Number(event.thread_id), reviewId, answerId)
}

/** Returns the panel or dialog that the event names, if the user can open it. */
function findDestinationOfEvent(app: App, event: UiEvent): Destination | undefined {
  const { panel: name = '' } = event
  const named = Object.hasOwn(ASSISTANT_NAMES, name)
    ? ASSISTANT_NAMES[name]
    : findPanelDestinationByName(app.panels.registered, 'assistant', name)
  const destination = typeof named === 'function' ? named(event) : named
  return destination && canOpenDestination(app, destination) ? destination : undefined
}

/**
 * Returns whether the panel is already open with the same target, for example the same record or
 * tab.
 */
function isDestinationOpen(
  { panels }: App,
  destination: Destination,
): destination is PanelDestination {
  if (isDialog(destination)) return false
  const { isOpen = false, target } = panels.getState()[destination.panel] ?? {}
  const currentTarget: Partial<Record<string, unknown>> = { ...target }
  return (
    isOpen &&
    Object.entries(destination.target ?? {}).every(([name, value]) => currentTarget[name] === value)
  )
}

/**
 * Called if the requested panel is already open: brings it to the front and refreshes it. If the
 * event names a tab, also switches to that tab, unless there are unsaved edits.
 */
function refreshPanelAndShowRequestedTab(app: App, panel: PanelId, event: UiEvent) {
  // Count this as navigation, so that other instructions in the same answer don't open anything
  // else.
  app.panels.countNavigation()
  app.panels.bringPanelToFront(panel)
  refreshPanel(panel)
  if (!getRequestedTab(event)) return
  if (hasAnyUnsavedEdits(app)) showUnsavedNotices(app.panels.hasUnsavedInput)
  else showRequestedTab(app, event)
}

function closePanelsAndShowDestination(app: App, destination: Destination, event: UiEvent) {
  if (isDialog(destination)) return closePanelsAndNavigate(app, () => app.dialogs.show(destination))
  if (needsLargerScreen(destination)) return app.dialogs.show({ name: 'creatives_notice' })
  void app.panels.loadPanelCode(destination.panel)
  closePanelsAndNavigate(app, () => {
    app.panels.open(destination.panel, destination.target)
    showRequestedTab(app, event)
  })
}

const getRequestedTab = ({ tab }: UiEvent) => (typeof tab === 'string' ? tab : '')

function showRequestedTab(app: App, event: UiEvent) {
  const tab = getRequestedTab(event)
  if (tab) requestPanelTab(event.panel ?? '', tab, createStillHereCheck(app))
}
