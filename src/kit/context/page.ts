import { announce, type ResourceChangedDetail } from '../../lib/events.ts'
import type { PanelId } from '../../lib/panels.ts'
import { isPhoneLayout } from '../page/viewport.ts'
import { createObservations } from './observations.ts'
import { createPreviewHolder } from './preview.ts'
import type { Resource } from './resources.ts'
import { createSnapshots, type OpenPanel } from './snapshot.ts'
import { createTabRequests } from './tabRequests.ts'

// What the whole page shares, made here and nowhere else.
export const openPanels = new Set<OpenPanel>()
export const observations = createObservations()
export const preview = createPreviewHolder()
export const tabRequests = createTabRequests()
export const snapshots = createSnapshots({
  openPanels,
  observations,
  preview,
  isPhone: isPhoneLayout,
})

/** Tells all open panels that resources changed; what follows their news loads again. */
export function emitResourceChanged(
  targets: Resource[],
  event: NonNullable<ResourceChangedDetail['event']> = { type: 'resource_changed' },
): void {
  if (targets.length > 0) announce('quorvin:resource-changed', { targets, event })
}

/** Loads again what an open panel shows, which stays as it is while somebody types there. */
export function refreshPanel(panel: PanelId): void {
  for (const open of openPanels) if (open.report().panel === panel) open.refresh?.()
}

/** The texts that tell the assistant what is open: `buildPanelContext(threadId, navigationToken)`. */
export const buildPanelContext = snapshots.build
/** Whether any open panel holds an edit that leaving it would lose. */
export const hasUnsavedEdits = snapshots.hasUnsavedEdits
/** Says in the panels that hold such an edit that nothing else was opened because of it. */
export const showKeptNotices = snapshots.showKeptNotices
/** Which conversation the records that panels show belong to from now on. */
export const setObservationThread = observations.setThread
/** Settles when the records that panels show have been sent; never rejects. */
export const flushPanelObservations = observations.flush
/** Keeps the running preview of an answer for the next message; null drops it. */
export const setInteractivePreviewSnapshot = preview.set
/** `requestPanelTab(panel, tab, isStillCurrent)` opens a tab of a panel that may still be on its way. */
export const requestPanelTab = tabRequests.request
