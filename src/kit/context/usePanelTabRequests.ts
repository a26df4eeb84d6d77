import { useEffect, useEffectEvent } from 'react'
import { tabRequests } from './sharedState.ts'

/**
 * Calls `onTab` when the assistant wants to open a tab of this panel. Set `enabled` only while the
 * panel is open and able to switch tabs. Ignore tabs that the panel doesn't have.
 */
export function usePanelTabRequests(
  panel: string,
  enabled: boolean,
  onTab: (tab: string) => void,
): void {
  const openTab = useEffectEvent(onTab)
  useEffect(() => {
    if (enabled) return tabRequests.registerHandler(panel, (tab) => openTab(tab))
  }, [panel, enabled])
}
