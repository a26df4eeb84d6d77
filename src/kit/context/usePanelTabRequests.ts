import { useEffect, useEffectEvent } from 'react'
import { tabRequests } from './page.ts'

/**
 * Hears on which tab the assistant wants this panel. Pass `enabled` only while the panel is open and
 * a change of tab disturbs nothing; ignore tabs that the panel doesn't have.
 */
export function usePanelTabRequests(
  panel: string,
  enabled: boolean,
  onTab: (tab: string) => void,
): void {
  const openTab = useEffectEvent(onTab)
  useEffect(() => {
    if (enabled) return tabRequests.handle(panel, (tab) => openTab(tab))
  }, [panel, enabled])
}
