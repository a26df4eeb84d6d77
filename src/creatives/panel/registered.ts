import type { Tab } from './defineTab.ts'
import { CREATIVE_TABS, type TabKey } from './tabs.ts'

const registrations = import.meta.glob<Record<string, Tab>>('../**/tab.ts', { eager: true })

/** Returns the tabs of the Creatives panel that this device supports, in their order. */
export function getSupportedCreativesTabs(): Tab[] {
  const tabs = Object.values(registrations).flatMap((exported) => Object.values(exported))
  return (Object.keys(CREATIVE_TABS) as TabKey[]).flatMap((key) =>
    tabs.filter((tab) => tab.key === key && (tab.isSupported?.() ?? true)),
  )
}
