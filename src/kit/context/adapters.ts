import type { PanelFacts, RefreshPanel } from './facts.ts'

/** What one `usePanelAdapter` call has told its workspace last. */
export interface Adapter {
  facts: PanelFacts
  /** The resources whose changes concern it. */
  targets: readonly string[]
  refresh?: RefreshPanel | undefined
  /** Whether it loads again for a user who comes back, too. */
  followsReturn?: boolean
}

export const hasEdits = (adapters: readonly Adapter[]): boolean =>
  adapters.some(({ facts }) => facts.dirty)
