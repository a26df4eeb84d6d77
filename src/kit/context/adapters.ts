import type { PanelFacts, RefreshPanel } from './facts.ts'

/** The latest state that one `usePanelAdapter` or `useReloadOn` call has reported. */
export interface Adapter {
  facts: PanelFacts
  /** Resources whose changes trigger `refresh`. */
  targets: readonly string[]
  refresh?: RefreshPanel | undefined
  /** Whether `refresh` also runs when the user returns to the page. */
  reloadsOnReturn?: boolean
}

export const hasEdits = (adapters: readonly Adapter[]): boolean =>
  adapters.some(({ facts }) => facts.dirty)
