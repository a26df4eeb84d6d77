import type { PanelFacts } from './facts.ts'
import { useWorkspaceAdapter } from './useWorkspaceAdapter.ts'

/**
 * Reports what the panel shows, so that the assistant knows about it. To reload data when resources
 * change, use `useLoad(key, load, { reloadOn })` or `useReloadOnResourceChange`.
 */
export const usePanelAdapter = (facts: PanelFacts): void =>
  useWorkspaceAdapter({ facts, resources: [] })
