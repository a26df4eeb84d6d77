import type { PanelFacts, RefreshPanel } from './facts.ts'

/** What one `usePanelAdapter` call has told its workspace last. */
export interface Adapter {
  facts: PanelFacts
  /** The resources whose changes concern it. */
  targets: readonly string[]
  refresh?: RefreshPanel | undefined
}

export const hasEdits = (adapters: readonly Adapter[]): boolean =>
  adapters.some(({ facts }) => facts.dirty)
