import { emitAppEvent, type ResourceChangedDetail } from '../../lib/events.ts'
import type { PanelId } from '../../lib/panels.ts'
import { isPhoneLayout } from '../page/viewport.ts'
import { createPanelObservationQueue } from './observations.ts'
import { createInteractivePreviewStore } from './preview.ts'
import type { Resource } from './resources.ts'
import { createOpenPanelsSnapshotBuilder, type OpenPanel } from './snapshot.ts'
import { createPanelTabRequestDispatcher } from './tabRequests.ts'

// State that the whole page shares. It is only created here.
export const openPanels = new Set<OpenPanel>()
export const observations = createPanelObservationQueue()
export const preview = createInteractivePreviewStore()
export const tabRequests = createPanelTabRequestDispatcher()
export const snapshots = createOpenPanelsSnapshotBuilder({
  openPanels,
  observations,
  preview,
  isPhone: isPhoneLayout,
})

/**
 * Announces that resources have changed, so that open panels reload the data that depends on them.
 */
export function emitResourceChanged(
  targets: Resource[],
  event: NonNullable<ResourceChangedDetail['event']> = { type: 'resource_changed' },
): void {
  if (targets.length > 0) emitAppEvent('quorvin:resource-changed', { targets, event })
}

/** Reloads the data of an open panel, unless it has unsaved edits. */
export function refreshPanel(panel: PanelId): void {
  for (const open of openPanels) if (open.report().panel === panel) open.refresh?.()
}

/**
 * Builds the description of the open panels that is sent to the assistant with a message:
 * `buildPanelContext(threadId, navigationToken)`.
 */
export const buildPanelContext = snapshots.build
/** Whether any open panel has edits that would be lost by leaving it. */
export const hasUnsavedEdits = snapshots.hasUnsavedEdits
/**
 * Shows a notice in each panel with unsaved edits. It says that nothing else was opened because of
 * these edits.
 */
export const showUnsavedNotices = snapshots.showUnsavedNotices
/**
 * Sets the open conversation. Records that panels display from now on are sent to the service with
 * its ID.
 */
export const setObservationThread = observations.setThread
/**
 * Resolves when all displayed records have been sent to the service, or have failed. Never rejects.
 */
export const flushPanelObservations = observations.flush
/**
 * Stores the HTML page that is running in the interactive preview. It is sent to the assistant with
 * the next message. Null removes it.
 */
export const setInteractivePreviewSnapshot = preview.set
/**
 * `requestPanelTab(panel, tab, isStillCurrent)` opens a tab of a panel that may still be loading.
 */
export const requestPanelTab = tabRequests.request
