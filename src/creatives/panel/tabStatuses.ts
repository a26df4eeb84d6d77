import type { TabKey } from './tabs.ts'

/** Status of a tab in the Creatives panel, which the tab sets with `setTabStatus`. */
export interface TabStatus {
  /** Whether an action is running in the tab, so that no other one can start there. */
  busy: boolean
  /**
   * Whether the tab has unsaved changes. The panel then asks before it closes and discards them.
   */
  unsaved: boolean
}

export type TabStatuses = Readonly<Partial<Record<TabKey, TabStatus>>>

/** A running action in one of these tabs doesn't prevent actions in the other tabs. */
const NON_BLOCKING_TABS: readonly TabKey[] = ['Prototypes', 'Brand kits']

/** Returns whether an action is running that prevents others from starting in any tab. */
export const isWholeStudioBusy = (tabStatuses: TabStatuses): boolean =>
  getTabKeys(tabStatuses).some((key) => tabStatuses[key]?.busy && !NON_BLOCKING_TABS.includes(key))

/** Returns whether a running action, in this tab or another one, prevents others in this tab. */
export const isTabBusy = (tabStatuses: TabStatuses, tab: TabKey): boolean =>
  isWholeStudioBusy(tabStatuses) || tabStatuses[tab]?.busy === true

const getTabKeys = (tabStatuses: TabStatuses) => Object.keys(tabStatuses) as TabKey[]
