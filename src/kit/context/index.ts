export type { IntegrationObservation, PanelFacts, RefreshPanel } from './facts.ts'
export { BehindContext, OpenContext } from './panelContexts.ts'
export {
  guardPage,
  leaveForSignIn,
  leaveOnceFree,
  confirmLeavePage,
  confirmReload,
  reloadPage,
} from './guardPage.ts'
export {
  buildPanelContext,
  emitResourceChanged,
  flushPanelObservations,
  hasUnsavedEdits,
  refreshPanel,
  requestPanelTab,
  setInteractivePreviewSnapshot,
  setObservationThread,
  showKeptNotices,
} from './page.ts'
export { keepWhileHidden } from './scroll.ts'
export { isResource, type Resource } from './resources.ts'
export { useReloadOn } from './useReloadOn.ts'
export { useOwnChanges } from './useOwnChanges.ts'
export { usePanelAdapter } from './usePanelAdapter.ts'
export { createTypedText, type TypedFacts } from './typedText.ts'
export { createTypedTexts, type TypedTexts } from './typedTexts.ts'
export { TypedTextsContext } from './typedTextsContext.ts'
export type { KeptForms, KeptForm } from './keptForms.ts'
export { useKeptForms } from './useKeptForms.ts'
export { useConfirmLeave } from './useConfirmLeave.ts'
export { usePanelTabRequests } from './usePanelTabRequests.ts'
export { useTypedPart } from './useTypedPart.ts'
export { useView } from './useView.ts'
export {
  buildIntegrationRecordsObservation,
  buildRecentActivityObservation,
} from './integrationRecords.ts'
export { parseInteractivePreviewState, type InteractivePreviewState } from './preview.ts'
export type { PanelContextTexts } from './snapshot.ts'
