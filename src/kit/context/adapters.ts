import type { PanelFacts, RefreshPanel } from './facts.ts'

/**
 * What one component of a panel has last reported with `usePanelAdapter` or
 * `useReloadOnResourceChange`: what it displays, and how to reload its data.
 */
export interface Adapter {
  facts: PanelFacts
  /** Resources whose changes trigger `refresh`. */
  resources: readonly string[]
  refresh?: RefreshPanel | undefined
  /** Whether `refresh` also runs when the user returns to the page. */
  reloadOnPageReturn?: boolean
}

export const hasAdapterWithUnsavedEdits = (adapters: readonly Adapter[]): boolean =>
  adapters.some(({ facts }) => facts.dirty)
