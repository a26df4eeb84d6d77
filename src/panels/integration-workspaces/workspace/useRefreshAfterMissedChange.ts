import { useEffect, useEffectEvent, useRef } from 'react'

interface MissedChangeOptions {
  /** ID of the open view. */
  scope: string
  /** Whether the view has loaded and isn't being refreshed. */
  isSettled: boolean
  refresh: () => void
}

/**
 * A refresh that is already running may miss a change that the user makes in the meantime. Call the
 * returned function after such a change: it refreshes the open view again, once it is settled.
 */
export function useRefreshAfterMissedChange({ scope, isSettled, refresh }: MissedChangeOptions) {
  const scopeToRefreshAgain = useRef<string | null>(null)
  const refreshAgain = useEffectEvent(() => {
    if (scopeToRefreshAgain.current !== scope) return
    scopeToRefreshAgain.current = null
    refresh()
  })
  useEffect(() => {
    if (isSettled) refreshAgain()
  }, [isSettled, scope])
  return () => {
    scopeToRefreshAgain.current = scope
  }
}
