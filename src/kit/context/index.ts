export type { IntegrationObservation, PanelFacts, RefreshPanel } from './facts.ts'
export { OpenContext, PanelWorkspace, type PanelWorkspaceProps } from './PanelWorkspace.tsx'
export { guardPage, leaveForSignIn, mayLeavePage, mayLoadAnew } from './guardPage.ts'
export {
  buildPanelContext,
  emitResourceChanged,
  flushPanelObservations,
  hasUnsavedEdits,
  refreshPanel,
  requestPanelTab,
  setInteractivePreviewSnapshot,
  setObservationThread,
  tellKeptEdits,
} from './page.ts'
export { isResource, type Resource } from './resources.ts'
export { useNews } from './useNews.ts'
export { useOwnNews } from './useOwnNews.ts'
export { usePanelAdapter } from './usePanelAdapter.ts'
export { createTypedText, type TypedFacts } from './typedText.ts'
export { createTypedTexts, type TypedTexts } from './typedTexts.ts'
export { TypedTextsContext } from './typedTextsContext.ts'
export type { KeptForms, KeptWords } from './keptWords.ts'
export { useKeptWords } from './useKeptWords.ts'
export { useMayLeave } from './useMayLeave.ts'
export { usePanelTabRequests } from './usePanelTabRequests.ts'
export { useTypedPart } from './useTypedPart.ts'
export { useView } from './useView.ts'
export {
  buildIntegrationRecordsObservation,
  buildRecentActivityObservation,
} from './integrationRecords.ts'
export { parseInteractivePreviewState, type InteractivePreviewState } from './preview.ts'
export type { PanelContextTexts } from './snapshot.ts'
