export type { IntegrationObservation, PanelFacts, RefreshPanel } from './facts.ts'
export { KeptForBackContext, OpenContext } from './panelContexts.ts'
export {
  warnBeforeUnload,
  handleExpiredSession,
  goToSignInIfNothingUnsaved,
  confirmLeavePage,
  confirmReloadOnIos,
  confirmAndReloadPage,
} from './leavePage.ts'
export {
  buildPanelContext,
  emitResourceChanged,
  flushPanelObservations,
  hasUnsavedEdits,
  refreshPanel,
  requestPanelTab,
  setInteractivePreviewSnapshot,
  setObservationThread,
  showUnsavedNotices,
} from './sharedState.ts'
export { getScrollPositionRestorer } from './scroll.ts'
export { isResourceName, type Resource } from './resources.ts'
export { useReloadOnResourceChange } from './useReloadOnResourceChange.ts'
export { useMuteUpdateNotices } from './useMuteUpdateNotices.ts'
export { usePanelAdapter } from './usePanelAdapter.ts'
export { usePanelTabRequests } from './usePanelTabRequests.ts'
export {
  buildIntegrationRecordsObservation,
  buildRecentActivityObservation,
} from './integrationRecords.ts'
export {
  parseInteractivePreviewState,
  type InteractivePreviewState,
} from './parseInteractivePreviewState.ts'
export type { PanelContextTexts } from './snapshot.ts'

// Unsaved input: each form creates a `createUnsavedInput` and adds it to the tracker of its panel, or
// of a part of the panel.
export { createUnsavedInput, type UnsavedInputFacts } from './unsavedInput.ts'
export { createUnsavedInputTracker, type UnsavedInputTracker } from './unsavedInputTracker.ts'
export { UnsavedInputContext } from './unsavedInputContext.ts'
export { useUnsavedInputTracker } from './useUnsavedInputTracker.ts'
export { useConfirmLeave } from './useConfirmLeave.ts'
export { useViewNavigation } from './useViewNavigation.ts'
export type { KeptForms, KeptForm } from './keptForms.ts'
export { useKeptForms } from './useKeptForms.ts'
