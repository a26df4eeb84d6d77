import { use, useEffect, useEffectEvent } from 'react'
import { OpenContext } from '../context/panelContexts.ts'
import type { RefreshPanel } from '../context/facts.ts'

/**
 * Looks again whenever the user comes back to the page, however soon, if the panel around is open:
 * `useWindowFocus(kits.refresh)`. Nobody has asked for it, so a failure says nothing.
 */
export function useWindowFocus(look: RefreshPanel, when = true): void {
  const isOn = use(OpenContext) && when
  const lookAgain = useEffectEvent(async () => look(() => true))
  useEffect(() => {
    if (!isOn) return
    const follow = () => void lookAgain().catch(() => {})
    window.addEventListener('focus', follow)
    return () => window.removeEventListener('focus', follow)
  }, [isOn])
}
