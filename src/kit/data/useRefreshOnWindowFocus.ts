import { use, useEffect, useEffectEvent } from 'react'
import { OpenContext } from '../context/panelContexts.ts'
import type { RefreshPanel } from '../context/facts.ts'

/**
 * Refreshes data whenever the window gets the focus, even if the user was away only briefly:
 * `useRefreshOnWindowFocus(kits.refresh)`. Only while the surrounding panel is open. Errors are
 * ignored, because the user hasn't asked for the refresh.
 */
export function useRefreshOnWindowFocus(refresh: RefreshPanel, enabled = true): void {
  const isOn = use(OpenContext) && enabled
  const refreshLatest = useEffectEvent(async () => refresh(() => true))
  useEffect(() => {
    if (!isOn) return
    const handleFocus = () => void refreshLatest().catch(() => {})
    window.addEventListener('focus', handleFocus)
    return () => window.removeEventListener('focus', handleFocus)
  }, [isOn])
}
