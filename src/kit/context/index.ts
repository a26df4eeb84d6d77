import { announce, type ResourceChangedDetail } from '../../lib/events.ts'
import type { PanelId } from '../../lib/panels.ts'
import { observations, openPanels, preview, snapshots, tabRequests } from './page.ts'
import type { Resource } from './resources.ts'

export type { IntegrationObservation, PanelFacts, RefreshPanel } from './facts.ts'
export { OpenContext, PanelWorkspace, type PanelWorkspaceProps } from './PanelWorkspace.tsx'
export { guardPage, mayLeavePage, mayLoadAnew } from './guardPage.ts'
export { isResource, type Resource } from './resources.ts'
export { useNews } from './useNews.ts'
export { usePanelAdapter } from './usePanelAdapter.ts'
export { createTypedText, type TypedFacts } from './typedText.ts'
export { createTypedTexts, type TypedTexts } from './typedTexts.ts'
export { TypedTextsContext } from './useTypedText.ts'
export { useMayLeave } from './useMayLeave.ts'
export { usePanelTabRequests } from './usePanelTabRequests.ts'
export { useTypedPart } from './useTypedPart.ts'
export { useIsLeft } from './useIsLeft.ts'
export { useView } from './useView.ts'
export {
  buildIntegrationRecordsObservation,
  buildRecentActivityObservation,
} from './integrationRecords.ts'
export { parseInteractivePreviewState, type InteractivePreviewState } from './preview.ts'
export type { PanelContextTexts } from './snapshot.ts'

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
export const tellKeptEdits = snapshots.tellKeptEdits
/** Which conversation the records that panels show belong to from now on. */
export const setObservationThread = observations.setThread
/** Settles when the records that panels show have been sent; never rejects. */
export const flushPanelObservations = observations.flush
/** Keeps the running preview of an answer for the next message; null drops it. */
export const setInteractivePreviewSnapshot = preview.set
/** `requestPanelTab(panel, tab, isStillCurrent)` opens a tab of a panel that may still be on its way. */
export const requestPanelTab = tabRequests.request
